/*
 * Offers the voucher of one money record for printing, sharing and opening, and can print it by
 * itself after a short delay. The hook joins the print job to its automatic start, and what it
 * returns comes back into the card as `printing`, so the holder and the buttons read one shared
 * state. A press on the print button calls off the automatic start before it prints by hand.
 * Refusals and the outcome of sending are told below the buttons.
 */
import { StyleSheet, View } from 'react-native'

import type { MoneyRecordRef, MoneyRecordView } from '@/core/parties/vouchers'
import { useDevicePrint } from '@/features/print/deviceSettings'
import { PadBanner } from '@/features/print/PadBanner'
import { PublicLinkActions } from '@/features/print/PublicLinkActions'
import { printStatus, unsentStatus } from '@/features/print/printStatus'
import { useAutomaticPrint } from '@/features/print/useAutomaticPrint'
import { usePrinting } from '@/features/print/usePrinting'
import { numberedVoucherJob, VOUCHER_UNSENT } from '@/features/print/voucherJobs'
import { voucherLink } from '@/features/print/voucherLink'
import { publicOriginIfSet } from '@/store/service'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type VoucherPaperProps = {
  record: MoneyRecordRef
  view: MoneyRecordView
  printing: VoucherPrinting
  disabled: boolean
  onOpen: () => void
}

/** Time to say no, once the card has come to rest. */
const AUTOMATIC_MS = 1500

export type VoucherPrinting = ReturnType<typeof useVoucherPrinting>

/** Its holder also draws what must wait while the voucher is on its way. */
export function useVoucherPrinting(record: MoneyRecordRef) {
  const rights = useCapabilities()
  const [{ autoReceipt }] = useDevicePrint()
  const printing = usePrinting((target) => numberedVoucherJob(record, rights, target), 'مشاركة الإيصال')
  // The key is the record's content as a string, so an equal record in a new object still gives
  // the same key. Whether the automatic print is on follows `autoReceipt` of the device's own
  // print settings.
  const automatic = useAutomaticPrint({
    key: JSON.stringify(record),
    isOn: autoReceipt,
    print: printing.print,
    delayMs: AUTOMATIC_MS,
  })
  return { ...printing, automatic }
}

/** The voucher of money that was just recorded, on its way to paper or into a file. It gets its number with that. */
export function VoucherPaper({ record, view, printing, disabled, onOpen }: VoucherPaperProps) {
  const { c } = useTheme()
  const rights = useCapabilities()
  // One copy is assumed while the setting is not there or names no count for receipts. Only a
  // count of 2 is added to the button's label.
  const copies = useSetting('printCopies')?.receipt ?? 1
  const { busy, state, unsent, print, share, automatic } = printing
  // Built from the first entry of `view.fields` only, even where the record has several vouchers.
  const link = voucherLink(record, view.fields[0], useSetting('merchantName'), rights)
  // Printing and sharing stop while either of them is under way. Opening depends on `disabled`
  // alone, so the voucher can be looked at meanwhile.
  const isOff = disabled || Boolean(busy)
  const isRefused = typeof state === 'object' && state.kind === 'refused'
  // Before the first run the state is undefined, and a refusal is an object with its own kind.
  // Neither counts as done, so after a refusal the button keeps its first label instead of
  // offering to print again.
  const isDone = state !== undefined && state !== 'running' && !isRefused
  const status = printStatus(state, copies)

  function printNow() {
    // Disarmed before printing, as the waiting automatic print could otherwise follow the one by
    // hand and put the same voucher on paper twice.
    automatic.disarm()
    print()
  }

  return (
    <>
      <PadBanner />
      <Button
        variant="secondary"
        icon={<FlatIcon name="printer-minimalistic" size={20} color={c.ink} />}
        busy={busy === 'print'}
        disabled={isOff}
        onPress={printNow}
      >
        {`${isDone ? 'طباعة مرة أخرى' : printLabel(view)}${copies === 2 ? ' · نسختان' : ''}`}
      </Button>
      <View style={styles.pair}>
        <Button
          variant="secondary"
          busy={busy === 'share'}
          disabled={isOff}
          onPress={share}
          style={styles.grows}
        >
          إرسال
        </Button>
        <Button variant="secondary" disabled={disabled} onPress={onOpen} style={styles.grows}>
          عرض
        </Button>
      </View>
      {link && publicOriginIfSet() !== '' && <PublicLinkActions {...link} disabled={isOff} />}
      {automatic.isArmed && !disabled && (
        <View style={styles.armed}>
          <Muted>يُطبع الإيصال بعد لحظة…</Muted>
          <TextLink label="لا تطبع" onPress={automatic.disarm} />
        </View>
      )}
      {isRefused ? <RefusalNote text={status} /> : status && <Muted role="status">{status}</Muted>}
      <RefusalNote text={unsentStatus(unsent, VOUCHER_UNSENT)} />
    </>
  )
}

/**
 * Several vouchers are named by their count whatever the direction: three fields give `طباعة
 * الإيصالات (3)`. A single one is named by whether the money goes out.
 */
function printLabel({ fields, direction }: MoneyRecordView): string {
  if (fields.length > 1) return `طباعة الإيصالات (${fields.length})`
  return direction === 'out' ? 'طباعة إيصال الصرف' : 'طباعة الإيصال'
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: 8 },
  grows: { flex: 1 },
  armed: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
