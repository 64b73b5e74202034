/*
 * Shows the signed-in person's picture, name and phone, lets him rename himself, and leads on to
 * closing the account. The name being typed is held by Profile, because Face previews it while
 * NameCard edits it. Saving goes from NameCard through useSubmit to saveName, which renames the
 * account first and his team rows after it. Staff accounts get an extra note on signing in and
 * another wording for the deletion.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { cleanName } from '@/core/records/record'
import { localPhone } from '@/core/values/localPhone'
import { AccountPhoneCard } from '@/features/account/phone/AccountPhoneCard'
import { useSession } from '@/store/session/session'
import { useShops } from '@/store/views/shops'
import { useStaffOnly } from '@/store/webService/useStaffOnly'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { TitledNote } from '@/ui/notices/TitledNote'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Avatar } from '@/ui/panels/Avatar'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { renameError, saveName } from './saveName'

/** The signed-in person's own page, apart from any business. */
export function Profile() {
  const { user } = useSession()
  const isStaff = useStaffOnly()
  // The session's name is only the starting value. A later change of it does not overwrite what is
  // being typed.
  const [typedName, setTypedName] = useState(user?.displayName ?? '')
  return (
    <Screen>
      <PageHeader back title="ملفي الشخصي" />
      <ColumnScroll underHeader>
        <View style={styles.cards}>
          <Face name={typedName.trim()} />
          {isStaff && (
            <TitledNote title="طرق الدخول">
              تدخل برقم هاتفك وكلمة السر من «دخول الموظفين». إن نسيتها، يعطيك صاحب النشاط كلمة سر جديدة. ويمكن
              إضافة الدخول بالبريد لاحقًا.
            </TitledNote>
          )}
          <NameCard typed={typedName} onType={setTypedName} />
          <AccountPhoneCard />
          <Card style={styles.card}>
            <Text role="heading" aria-level={2} bold>
              الحساب
            </Text>
            <Muted>
              {isStaff
                ? 'حذف الحساب ينهي دخولك وعضويتك في الفريق نهائيًا، ولا يمكن التراجع عنه.'
                : 'حذف الحساب يمحو دفترك وكل بياناتك نهائيًا، ولا يمكن التراجع عنه.'}
            </Muted>
            <Button variant="secondary" onPress={() => router.push('/settings/close-account')}>
              حذف الحساب
            </Button>
          </Card>
        </View>
      </ColumnScroll>
    </Screen>
  )
}

function Face({ name }: { name: string }) {
  const { c } = useTheme()
  // The empty object keeps the destructuring from throwing while there is no user. The avatar's
  // name falls back from the typed name to the e-mail and then to an empty string, and the phone
  // number shows only when there is no e-mail.
  const { email, phoneNumber, photoURL } = useSession().user ?? {}
  return (
    <View style={styles.face}>
      <Avatar name={name || email || ''} photo={photoURL ?? undefined} tone="neutral" size={84} />
      {email ? <Muted size={14}>{email}</Muted> : null}
      {!email && phoneNumber ? (
        <Num size={14} tone={c.muted}>
          {localPhone(phoneNumber)}
        </Num>
      ) : null}
    </View>
  )
}

function NameCard({ typed, onType }: { typed: string; onType: (name: string) => void }) {
  const { user } = useSession()
  const { shops } = useShops()
  const [isSaved, setSaved] = useState(false)
  const { isBusy, error, submit } = useSubmit(renameError)
  // This cleaned form is what gets compared and saved, while the input keeps the text exactly as
  // typed.
  const name = cleanName(typed)
  // With no saved name the right side is undefined, so this is false even for an empty input; the
  // button therefore checks for an empty name separately.
  const isUnchanged = name === user?.displayName?.trim()

  const type = (text: string) => {
    // Without this, typing another name and then returning to the saved one would show the
    // confirmation again with nothing newly saved.
    setSaved(false)
    onType(text)
  }

  const save = async () => {
    // Rejects when the account itself cannot be renamed, and then the confirmation is not set. A
    // team row that fails does not reject, since saveName lets those writes settle on their own.
    await saveName(name, shops)
    setSaved(true)
  }

  // The confirmation needs both flags: the save has finished, and the session already carries the
  // new name. For example, with «سالم» saved and «سالم علي» typed, the button is enabled; once the
  // session reports «سالم علي» the button is disabled and the confirmation appears.
  return (
    <Card style={styles.card}>
      <Field label="اسمك" hint="يظهر لزملائك في الفريق، وعلى كل مستند تكتبه.">
        <Input placeholder="مثال: سالم الفيتوري" autoCorrect={false} value={typed} onChangeText={type} />
      </Field>
      <RefusalNote text={error} />
      {isSaved && isUnchanged && <Muted role="status">تم حفظ اسمك.</Muted>}
      <Button busy={isBusy} disabled={!name || isUnchanged} onPress={() => submit(save)}>
        حفظ
      </Button>
    </Card>
  )
}

const styles = StyleSheet.create({
  cards: { gap: 14 },
  face: { alignItems: 'center', gap: 8, paddingVertical: 8 },
  card: { gap: 10 },
})
