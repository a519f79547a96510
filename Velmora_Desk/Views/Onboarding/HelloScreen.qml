HelloScreenAnimation {}
