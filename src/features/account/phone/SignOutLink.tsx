import { StyleSheet, View } from 'react-native'

import { signOutUser } from '@/store/session/signOut'
import { TextLink } from '@/ui/forms/TextLink'
import { alertRefusal } from '@/ui/notices/refusals'

/** The way out of a page that lets nobody past it. */
export function SignOutLink() {
  const signOut = () => signOutUser().catch((error) => alertRefusal(error, 'تعذّر تسجيل الخروج'))
  return (
    <View style={styles.centred}>
      <TextLink label="تسجيل الخروج" tone="soft" onPress={signOut} />
    </View>
  )
}

const styles = StyleSheet.create({ centred: { alignSelf: 'center' } })
