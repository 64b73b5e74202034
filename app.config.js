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

/** Counted up with every release: by this number the app learns that there is a newer one. */
const BUILD = 1

const PAPER = { light: '#f2f4fc', dark: '#070b18' }

// Android draws it in one colour.
const NOTICE_LOOK = { icon: './assets/notice.png', color: '#2247c7' }

const firebasePlugins = [
  '@react-native-firebase/app',
  '@react-native-firebase/auth',
  '@react-native-firebase/messaging',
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
  android: {
    package: APP_ID,
    versionCode: BUILD,
    googleServicesFile: hasFirebase ? './google-services.json' : undefined,
  },
  ios: {
    bundleIdentifier: APP_ID,
    buildNumber: String(BUILD),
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
    ['expo-notifications', { ...NOTICE_LOOK, mode: 'production' }],
    './plugins/withWholeInk',
    ...(hasFirebase ? firebasePlugins : []),
  ],
}
