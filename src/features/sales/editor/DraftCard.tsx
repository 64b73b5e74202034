/*
 * Shows a card for an invoice form that was left unsaved, with its kind, party, goods, total and
 * day, and two links to resume or drop it. The summary is computed from the draft, whereas the
 * decision to show the card comes from the form that is open now. Resuming calls the owner at
 * once, but dropping goes through a question first.
 */
import { StyleSheet, View } from 'react-native'

import { docTypeLabel } from '@/core/sales/invoice'
import { counted, NOUNS } from '@/core/values/counted'
import { dayHeading, isoDay } from '@/core/values/days'
import { showAlert } from '@/platform/device/alerts'
import { useMoneyText } from '@/store/views/moneyText'
import type { Draft } from '@/store/writes/drafts'
import { TextLink } from '@/ui/forms/TextLink'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { formFigures } from './formFigures'
import { useFormValue } from './heldForm'
import { hasUnsavedWork, type InvoiceForm } from './invoiceForm'

type DraftCardProps = {
  draft: Draft<InvoiceForm>
  opening: InvoiceForm
  onResume: () => void
  onDrop: () => void
}

/** Offers what was written before and never saved. It makes way as soon as something is written here. */
export function DraftCard({ draft: { at, form }, opening, onResume, onDrop }: DraftCardProps) {
  const written = useMoneyText()
  // Compares the open form with the state in which it opened, so the card returns if the changes
  // are undone. The selector yields a plain boolean.
  const isWriting = useFormValue((open) => hasUnsavedWork(open, opening))
  if (isWriting) return null

  const { items, total } = formFigures(form)
  const what = form.saved ? 'تعديلك على هذا المستند' : docTypeLabel(form)
  // A draft without items contributes false for count and total, and an unnamed party an empty
  // name. The filter below removes both, so no stray separators appear.
  const parts = [
    what,
    form.party.name,
    items.length > 0 && counted(items.length, NOUNS.product),
    items.length > 0 && written(total),
    dayHeading(isoDay(at)),
  ]
  const askToDrop = () =>
    showAlert({
      title: 'حذف ما كتبته؟',
      message: 'لم يُحفظ في الدفتر، ولا يمكن استعادته.',
      buttons: [
        { text: 'رجوع', style: 'cancel' },
        { text: 'احذفه', style: 'destructive', onPress: onDrop },
      ],
    })
  return (
    <Card role="group" aria-label="بقي دون حفظ" style={styles.card}>
      <Text bold>بقي دون حفظ</Text>
      <Muted>{parts.filter(Boolean).join(' · ')}</Muted>
      <View style={styles.links}>
        <TextLink label="أكمل الكتابة" onPress={onResume} />
        <TextLink label="احذفه" tone="soft" onPress={askToDrop} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 4 },
  links: { flexDirection: 'row', gap: 24, marginTop: 6 },
})
