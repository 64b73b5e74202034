/*
 * Lets a permitted user erase the business's data, and links to the backup page first and to the
 * deletion of the business last. The erasure is guarded twice: a row opens a card with the
 * consequences, and its red button opens a system alert whose destructive button alone starts the
 * work. Wipe holds that progress as one step value and hands plain callbacks to Question. The step
 * moves to done only after the deletion has succeeded, so a failure leaves the card open for
 * another try.
 */
import { Redirect, router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { clearAllData } from '@/books/imports/clearAllData'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { showAlert } from '@/platform/device/alerts'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useWords } from '@/store/views/settings'
import { useShops } from '@/store/views/shops'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Stands outside the component, so useSubmit is given the same function on each render.
 */
const wipeFailed = (error: unknown) => refusalText(error, 'تعذّر الحذف. تحقّق من اتصالك وحاول مجددًا.')

/** Where all data of the business are deleted, after two questions. */
export function DataScreen() {
  const { roleKnown } = useActingRole()
  const { wipeLedger } = useCapabilities()
  // Waits for the role to be known; otherwise a user who does hold the capability could be sent
  // away while it is still being settled.
  if (roleKnown && !wipeLedger) return <Redirect href="/settings" />
  return (
    <SettingsPage title="حذف البيانات">
      <Section>قبل الحذف</Section>
      <Group>
        <Row
          icon="export"
          label="صدّر نسخة احتياطية"
          hint="ملف واحد فيه دفترك كاملًا."
          onPress={() => router.push('/settings/backup')}
        />
      </Group>
      <Section>حذف كل البيانات</Section>
      <Wipe />
      <DeleteBusiness />
      <View style={styles.notes}>
        <Note icon="user-rounded">
          حسابك نفسه يبقى. هذا يحذف الدفتر، لا تسجيل الدخول. لحذف الحساب كاملًا اذهب إلى «حسابي» ثم «حذف
          الحساب».
        </Note>
        <Note icon="shield-check">لا يمكن استرجاع البيانات إلا من نسخة احتياطية صدّرتها بنفسك.</Note>
      </View>
    </SettingsPage>
  )
}

function Wipe() {
  // The steps run from rest to asked to done. Cancelling the card leads back to rest; nothing here
  // leads out of done, so the result stays until the component is mounted anew.
  const [step, setStep] = useState<'rest' | 'asked' | 'done'>('rest')
  const { isBusy, error, setError, submit } = useSubmit(wipeFailed)

  const wipe = () =>
    submit(async () => {
      // Must be awaited before the step changes: when it rejects, the next line is skipped, the
      // step stays at asked, and the card can show the error.
      await clearAllData()
      setStep('done')
    })
  // Cancelling this alert only dismisses it. The step is still asked, so the user returns to the
  // card and not to the first row.
  const askAgain = () =>
    showAlert({
      title: 'آخر تأكيد',
      message: 'لا يمكن التراجع عن هذا.',
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'احذف كل شيء', style: 'destructive', onPress: wipe },
      ],
    })

  if (step === 'done') return <Wiped />
  if (step === 'asked') {
    // The red button does not delete by itself; it gets askAgain, which puts the second question.
    return <Question error={error} isBusy={isBusy} onWipe={askAgain} onCancel={() => setStep('rest')} />
  }
  return (
    <Group>
      <Row
        icon="trash-bin-trash"
        tone="danger"
        label="حذف كل البيانات"
        hint="يفرغ الدفتر تمامًا. لا يمكن التراجع."
        onPress={() => {
          // Clears the refusal of an earlier try. After a failed wipe and a cancel, the reopened
          // card would else greet the user with the old error.
          setError(undefined)
          setStep('asked')
        }}
      />
    </Group>
  )
}

type QuestionProps = {
  /**
   * Undefined until a try has failed.
   */
  error: string | undefined
  isBusy: boolean
  onWipe: () => void
  onCancel: () => void
}

function Question({ error, isBusy, onWipe, onCancel }: QuestionProps) {
  const { c } = useTheme()
  // The business's own word for its customers, put into the list of what will be deleted.
  const { customers } = useWords()
  return (
    <Card style={styles.card}>
      <Text bold tone={c.debt}>
        سيُحذف دفترك من حسابك وكل أجهزتك
      </Text>
      <Text size={14}>
        {`الفواتير والدفعات و${customers} والمورّدون والقيود والأصناف والمصروفات والإعدادات، نهائيًا ومن كل جهاز مسجَّل بهذا الحساب. صدّر نسخة احتياطية أولًا.`}
      </Text>
      <RefusalNote text={error} />
      <Button variant="danger" busy={isBusy} onPress={onWipe}>
        نعم، احذف كل شيء
      </Button>
      <Button variant="secondary" disabled={isBusy} onPress={onCancel}>
        إلغاء
      </Button>
    </Card>
  )
}

function Wiped() {
  return (
    <Card role="status" style={styles.card}>
      <Text bold>تم حذف كل البيانات.</Text>
      <Muted>دفترك الآن فارغ على هذا الجهاز وعلى كل جهاز مسجَّل بهذا الحساب.</Muted>
    </Card>
  )
}

function DeleteBusiness() {
  const { isOwnShop } = useShops()
  // Returning null drops the heading together with the row, so no empty section is left for a shop
  // that is not the user's own.
  if (!isOwnShop) return null
  return (
    <>
      <Section>حذف النشاط</Section>
      <Group>
        <Row
          icon="shop-2"
          tone="danger"
          label="حذف النشاط"
          hint="يحذف النشاط وفريقه وروابطه. يبقى حسابك وعضويتك في الأنشطة الأخرى."
          onPress={() => router.push('/settings/delete-business')}
        />
      </Group>
    </>
  )
}

/**
 * Children must be one plain string, since they are passed straight into a text element beside the
 * icon.
 */
function Note({ icon, children }: { icon: FlatIconName; children: string }) {
  const { c } = useTheme()
  return (
    <View style={styles.note}>
      <FlatIcon name={icon} size={16} color={c.muted} />
      <Muted size={12} grow>
        {children}
      </Muted>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  notes: { gap: 10, marginTop: 22 },
  note: { flexDirection: 'row', gap: 8 },
})
