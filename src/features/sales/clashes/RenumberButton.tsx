/*
 * Offers to give an invoice a new number, and does so only after the user confirms. A press opens
 * the question; the confirming button in it starts the write through `run`, and an alert then
 * tells the new number or the refusal. The button is disabled and faint while `isBusy` holds.
 */
import { Pressable, StyleSheet } from 'react-native'
import { freshNumberFor } from '@/books/frame/numbering'
import { renumberInvoice } from '@/books/sales/invoiceNumber'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

const RENUMBER = 'أعطها رقمًا جديدًا'

/** Gives a document whose number another bears too a fresh one. Only for those who manage the settings. */
export function RenumberButton({ invoice }: { invoice: InvoiceRecord }) {
  const { c } = useTheme()
  const { manageSettings } = useCapabilities()
  const { isBusy, run } = useOneAtATime()
  // Comes after all the hooks, because React needs the same ones in the same order on each render,
  // even when the right is gained or lost.
  if (!manageSettings) return null

  const renumber = async () => {
    try {
      // The number that the question named was a forecast: the counter may have moved since.
      showAlert({ title: 'تم', message: `أصبح رقمها #${await renumberInvoice(invoice.id)}` })
    } catch (error) {
      // The number is awaited inside the argument of `showAlert`, so a failed renumbering skips
      // the success message and lands here.
      alertRefusal(error)
    }
  }

  // The forecast is worked out at the press and not at render, so it is as recent as the question
  // itself.
  const ask = () =>
    showAlert({
      title: RENUMBER,
      message: `ستأخذ هذه الفاتورة الرقم #${freshNumberFor(invoice)} بدل #${invoice.number}، ولا يتغيّر فيها شيء غير الرقم. الورق المطبوع سابقًا يبقى بالرقم القديم.`,
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: RENUMBER, onPress: () => run(renumber) },
      ],
    })

  return (
    <Pressable
      role="button"
      aria-label={RENUMBER}
      disabled={isBusy}
      onPress={ask}
      style={({ pressed }) => [styles.target, (pressed || isBusy) && styles.faint]}
    >
      <Text bold size={13} tone={c.warn} style={styles.underlined}>
        {RENUMBER}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  target: { alignSelf: 'flex-start', justifyContent: 'center', minHeight: TOUCH_TARGET },
  faint: { opacity: 0.5 },
  underlined: { textDecorationLine: 'underline' },
})
