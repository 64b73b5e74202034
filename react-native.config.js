// A phone build without Firebase's settings has none of its files either, and its native modules would stop the build.
const FIREBASE_MODULES = [
  '@react-native-firebase/app',
  '@react-native-firebase/auth',
  '@react-native-firebase/firestore',
  '@react-native-firebase/messaging',
  '@react-native-google-signin/google-signin',
]

const unlinked = process.env.EXPO_PUBLIC_FIREBASE_API_KEY ? [] : FIREBASE_MODULES

module.exports = {
  dependencies: Object.fromEntries(
    unlinked.map((name) => [name, { platforms: { android: null, ios: null } }]),
  ),
}
