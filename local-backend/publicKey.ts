/**
 * The public key of the local backend. It is no secret: every installed application carries it, and it only says
 * "nobody is signed in". A request whose bearer is this key runs as `anon`.
 */
export const publicKey = 'volmira-local-public-key-0001'
