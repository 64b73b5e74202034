/** PBKDF2 with SHA-256, 32 bytes long. Native code does it: in JavaScript it would freeze the page. */
export async function pbkdf2(password: string, salt: string, rounds: number): Promise<Uint8Array> {
  const utf8 = new TextEncoder()
  const key = await crypto.subtle.importKey('raw', utf8.encode(password), 'PBKDF2', false, ['deriveBits'])
  const method = { name: 'PBKDF2', hash: 'SHA-256', salt: utf8.encode(salt), iterations: rounds }
  return new Uint8Array(await crypto.subtle.deriveBits(method, key, 256))
}
