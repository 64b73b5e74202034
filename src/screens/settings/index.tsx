import { Redirect } from 'expo-router'

/** The list of the settings stands on the account tab. */
export default function SettingsMoved() {
  return <Redirect href="/account" />
}
