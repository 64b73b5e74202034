import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { isolate } from '@/core/values/arabicText'
import { messageOf } from '@/core/values/refusal'
import { useSession } from '@/store/session/session'
import { chooseShop } from '@/store/session/switching'
import { useLedgerCounts } from '@/store/views/lists'
import { useShops } from '@/store/views/shops'
import { accountError } from '@/store/webService/account'
import { useStaffOnly } from '@/store/webService/useStaffOnly'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { goBack } from '@/ui/page/goBack'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { endAccount } from './endAccount'
import { lossesOf } from './losses'

const CONFIRM_WORD = 'حذف'
const TYPE_THE_WORD = `اكتب «${CONFIRM_WORD}» للتأكيد`

/** Says plainly what will be lost, and deletes the account once its owner has typed the word. */
export function CloseAccount() {
  const email = useSession().user?.email
  const { isOwnShop } = useShops()
  return (
    <Screen>
      <PageHeader back title="حذف الحساب" />
      <ColumnScroll underHeader>
        <View style={styles.cards}>
          {isOwnShop ? <CopyFirst /> : <BooksOfOthers />}
          <Losses />
          <Confirmation />
          <Muted
            size={12}
            align="center"
          >{`سيُحذف الحساب المرتبط بـ ${email ? isolate(email) : 'هذا الجهاز'}.`}</Muted>
        </View>
      </ColumnScroll>
    </Screen>
  )
}

function CopyFirst() {
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold>
        خذ نسخة أولًا
      </Text>
      <Muted>ملف واحد يحمل دفترك كاملًا. بعد الحذف لا يمكن استرجاع أي شيء إلا منه.</Muted>
      <Button variant="secondary" onPress={() => router.push('/settings/backup')}>
        تصدير نسخة احتياطية
      </Button>
    </Card>
  )
}

function BooksOfOthers() {
  const { user } = useSession()
  // A staff account has no book of its own to open.
  const ownShop = useStaffOnly() ? undefined : user?.uid
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold>
        دفتر كل نشاط يبقى لصاحبه
      </Text>
      {ownShop ? (
        <>
          <Muted>
            أنت الآن في نشاط غيرك، والنسخة تُؤخذ من دفتر النشاط المفتوح. افتح نشاطك أولًا إن أردت نسخة منه.
          </Muted>
          <Button variant="secondary" onPress={() => chooseShop(ownShop)}>
            افتح نشاطك
          </Button>
        </>
      ) : (
        <Muted>
          ما سجّلته في أنشطة غيرك يبقى فيها، ونسخة دفترها يأخذها أصحابها. الذي ينتهي هنا هو حسابك أنت وعضويتك
          فيها.
        </Muted>
      )}
    </Card>
  )
}

function Losses() {
  const { c } = useTheme()
  const userUid = useSession().user?.uid
  const { shops, isOwnShop } = useShops()
  const counts = useLedgerCounts()
  const isStaff = useStaffOnly()
  return (
    <Card style={styles.card}>
      <View style={styles.warning}>
        <FlatIcon name="danger-triangle" color={c.debt} />
        <Text role="heading" aria-level={2} bold grow tone={c.debt}>
          ما الذي سيُحذف
        </Text>
      </View>
      {lossesOf({ isStaff, userUid, shops, counts: isOwnShop ? counts : undefined }).map((line) => (
        <Text key={line} size={14} tone={c.inkSoft}>{`• ${line}`}</Text>
      ))}
      <Muted>لا يمكن التراجع عن هذا، ولا يمكننا استرجاعه لك.</Muted>
    </Card>
  )
}

function Confirmation() {
  const [typed, setTyped] = useState('')
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, accountError(messageOf(failure))),
  )

  const close = async () => {
    await endAccount()
    router.replace('/signin')
  }

  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold>
        {TYPE_THE_WORD}
      </Text>
      <Input
        aria-label={TYPE_THE_WORD}
        placeholder={CONFIRM_WORD}
        autoCapitalize="none"
        autoCorrect={false}
        value={typed}
        onChangeText={setTyped}
      />
      <RefusalNote text={error} />
      <Button
        variant="danger"
        busy={isBusy}
        disabled={typed.trim() !== CONFIRM_WORD}
        onPress={() => submit(close)}
      >
        احذف حسابي نهائيًا
      </Button>
      <Button variant="secondary" disabled={isBusy} onPress={() => goBack('/account')}>
        إلغاء
      </Button>
    </Card>
  )
}

const styles = StyleSheet.create({
  cards: { gap: 14 },
  card: { gap: 10 },
  warning: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
