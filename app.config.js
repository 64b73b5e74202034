// Plain JavaScript: Expo reads a TypeScript config through an interface that TypeScript 7 no longer has.

const { env } = process
const hasFirebase = Boolean(env.EXPO_PUBLIC_FIREBASE_API_KEY)

/** These only work together. With some of them, an app would keep its books in one place and its team in another. */
const BACKEND_SETTINGS = [
  'EXPO_PUBLIC_FIREBASE_API_KEY',
  'EXPO_PUBLIC_FIREBASE_PROJECT_ID',
  'EXPO_PUBLIC_FIREBASE_APP_ID',
  'EXPO_PUBLIC_API_BASE',
]

const missing = BACKEND_SETTINGS.filter((name) => !env[name]?.trim())
if (missing.length > 0 && missing.length < BACKEND_SETTINGS.length) {
  throw new Error(
    `Half of the backend's settings are there: also set ${missing.join(' and ')}, or remove them all.`,
  )
}

const APP_ID = 'app.sabrel.books'
const PAPER = { light: '#f2f4fc', dark: '#070b18' }

const firebasePlugins = [
  '@react-native-firebase/app',
  '@react-native-firebase/auth',
  '@react-native-google-signin/google-signin',
  'expo-apple-authentication',
]

// Both packages write it, and the phone has one sentence for the camera.
const CAMERA_USE = 'لقراءة الباركود، وتصوير الفواتير والإيصالات وإرفاقها بسجلاتها.'

module.exports = {
  name: 'سابرل',
  slug: 'sabrel',
  scheme: 'sabrel',
  icon: './assets/icon.png',
  userInterfaceStyle: 'automatic',
  android: { package: APP_ID, googleServicesFile: hasFirebase ? './google-services.json' : undefined },
  ios: {
    bundleIdentifier: APP_ID,
    googleServicesFile: hasFirebase ? './GoogleService-Info.plist' : undefined,
  },
  web: { favicon: './assets/mark.png' },
  experiments: { typedRoutes: true },
  plugins: [
    ['expo-router', { root: 'src/screens', asyncRoutes: { web: true }, sitemap: false }],
    ['expo-localization', { supportsRTL: true, forcesRTL: true }],
    [
      'expo-splash-screen',
      { image: './assets/mark.png', backgroundColor: PAPER.light, dark: { backgroundColor: PAPER.dark } },
    ],
    // Neither of them records a sound.
    [
      'expo-camera',
      {
        cameraPermission: CAMERA_USE,
        microphonePermission: false,
        recordAudioAndroid: false,
      },
    ],
    [
      'expo-audio',
      { microphonePermission: false, recordAudioAndroid: false, enableBackgroundPlayback: false },
    ],
    [
      'expo-image-picker',
      {
        cameraPermission: CAMERA_USE,
        photosPermission: 'لتختار منها ما ترفقه بسجلاتك.',
        microphonePermission: false,
      },
    ],
    './plugins/withWholeInk',
    ...(hasFirebase ? firebasePlugins : []),
  ],
}
