/** Where the app begins on a phone, which has all of its screens on the device. */
import 'expo-router/entry'
