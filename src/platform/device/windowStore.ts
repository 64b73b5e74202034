/**
 * Texts that a browser keeps for as long as the window is open, reloads included. Nothing on a phone, which has no such
 * place. Reads and writes throw where the browser refuses.
 */
export function windowStore(): Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> | undefined {
  return 'document' in globalThis ? sessionStorage : undefined
}
