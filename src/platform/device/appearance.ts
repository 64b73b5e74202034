/** Makes what the platform draws by itself (dialogs, scroll bars, the keyboard) light or dark. */
export function overrideAppearance(scheme: 'light' | 'dark' | 'unspecified'): void {
  if (!('document' in globalThis)) return
  document.documentElement.style.colorScheme = scheme === 'unspecified' ? '' : scheme
}
