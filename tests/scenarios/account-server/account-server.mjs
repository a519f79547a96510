// Prints its port, then the tokens that it gives, and ends with its input. It lets everybody in at once.
import { webcrypto } from 'node:crypto';
import { OAuth2Server } from 'oauth2-mock-server';

globalThis.crypto ??= webcrypto; // Debian 12's Node.js 18 lacks it

const server = new OAuth2Server();
await server.issuer.keys.generate('ES256');

// By itself it takes a code without a verifier, and any refresh token. Here only the latest counts.
let refreshToken;
server.service.on('beforeResponse', (response, { body }) => {
  const isProven = body.grant_type === 'refresh_token' ? body.refresh_token === refreshToken : body.code_verifier;
  if (!isProven) {
    response.statusCode = 400;
    response.body = { error: 'invalid_grant' };
    return;
  }
  refreshToken = response.body.refresh_token;
  console.log(response.body.access_token, refreshToken);
});

await server.start(0, '127.0.0.1');
console.log(String(server.address().port));
process.stdin.on('end', () => process.exit()).resume();
