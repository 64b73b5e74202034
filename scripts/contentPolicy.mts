/** What the page may load and from where: its own files, and with Firebase the addresses that its clients call. */

const FIREBASE = ['firestore', 'identitytoolkit', 'securetoken'].map(
  (name) => `https://${name}.googleapis.com`,
)

const originOf = (address: string) => new URL(address).origin

export function contentPolicy(settings: Readonly<Record<string, string | undefined>>): string {
  const {
    EXPO_PUBLIC_FIREBASE_API_KEY: hasFirebase,
    EXPO_PUBLIC_API_BASE: service,
    EXPO_PUBLIC_APP_ORIGIN: webOrigin,
    EXPO_PUBLIC_FIREBASE_AUTH_DOMAIN: authDomain,
    EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID: googleClient,
  } = settings
  const servers = hasFirebase && service ? [...FIREBASE, originOf(service)] : []
  // The films about the app lie with the service, and the page that plays them on the app's own address.
  const films = hasFirebase && service ? [originOf(service)] : []
  const filmPages = hasFirebase && service ? [originOf(webOrigin?.trim() || service)] : []
  // Google's window talks to the page through a script and a frame.
  const google = hasFirebase && authDomain && googleClient
  const script = google ? ['https://apis.google.com'] : []
  const frame = google ? [`https://${authDomain}`] : []

  const rules = {
    'default-src': [],
    // Files that the user picks and pictures that the app makes have such addresses.
    'connect-src': ['blob:', 'data:', ...servers],
    'img-src': ['blob:', 'data:', ...films, ...(hasFirebase ? ['https://*.googleusercontent.com'] : [])],
    'media-src': ['blob:', 'data:', ...films],
    // The components write their looks into the page.
    'style-src': [`'unsafe-inline'`],
    // The reader of barcodes is a WebAssembly file of the app's own.
    'script-src': [`'wasm-unsafe-eval'`, ...script],
    'frame-src': [...frame, ...filmPages],
    'form-action': [],
    'base-uri': [],
  }
  return Object.entries(rules)
    .map(([rule, others]) => [rule, `'self'`, ...others].join(' '))
    .join('; ')
}
