/*
 * Draws one tranche of a payment plan with its worth, due day, state and links. The row holds no
 * state: what it shows follows from the tranche and the flags passed in. Billing, receiving an
 * advance and editing go up to the parent through callbacks, since they open something or move to
 * another page. Marking as collected, taking that back and deleting are written to the books from
 * here, and a refusal is shown as an alert.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { deleteTranche, setTrancheCollected } from '@/books/projects/tranches'
import { TRANCHE_STATE_LABEL, type TrancheView } from '@/core/projects/contract/tranches'
import { formatPercent } from '@/core/projects/percents'
import { formatDayShort, isoDay } from '@/core/values/days'
import { Chip } from '@/ui/controls/Chip'
import { TextLink } from '@/ui/forms/TextLink'
import { alertRefusal } from '@/ui/notices/refusals'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'

/**
 * mayManage hides the managing links altogether, while isBusy only disables links that are shown.
 * The invoice link depends on neither.
 */
type TrancheRowProps = {
  tranche: TrancheView
  mayManage: boolean
  /** A tranche of this plan is being billed. */
  isBusy: boolean
  /** The books hold less than the advances that are marked as received: the credit of one was deleted. */
  isMoneyGone: boolean
  onBill: () => void
  /** Opens the form in which the client's advance is taken in. */
  onReceive: () => void
  onEdit: () => void
}

export function TrancheRow(props: TrancheRowProps) {
  const { tranche, mayManage, isBusy, isMoneyGone, onBill, onReceive, onEdit } = props
  const { c } = useTheme()
  // amount and pct say how the tranche was agreed, and value is what it comes to. A fixed amount
  // wins over a percentage, so the percentage is added to the name only when there is no amount.
  const { id, label, amount, pct, value, dueOn, state, invoice, collectedOn, advance } = tranche
  // Only a planned tranche can be billed, received or marked as collected. Billing and receiving
  // also need a value above zero; marking by hand does not. An advance has no link for marking by
  // hand, because its money comes in through onReceive. For the same reason its collection can be
  // taken back here only when isMoneyGone is set, while any other collected tranche can be taken
  // back freely.
  const isOpen = state === 'planned'
  const due = dueOn ? `موعدها ${formatDayShort(dueOn)}` : 'بدون موعد'
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <Text bold grow>
          {pct && !amount ? `${label} · ${formatPercent(pct)}%` : label}
        </Text>
        <Amount value={value} />
      </View>
      <View style={styles.line}>
        <Muted size={12.5} grow>
          {advance ? `الدفعة المقدمة · ${due}` : due}
        </Muted>
        <Chip tone={toneOf(tranche)}>{stateWord(tranche)}</Chip>
      </View>
      <View style={styles.links}>
        {invoice && (
          <TextLink
            label={`فاتورة #${invoice.number}`}
            onPress={() => router.push({ pathname: '/invoice/[id]', params: { id: invoice.id } })}
          />
        )}
        {mayManage && (
          <>
            {isOpen && value > 0 && (
              <TextLink
                label={advance ? 'استُلمت' : 'فوتر'}
                disabled={isBusy}
                onPress={advance ? onReceive : onBill}
              />
            )}
            {isOpen && !advance && (
              <TextLink label="قُبضت" tone="soft" disabled={isBusy} onPress={() => collect(id, isoDay())} />
            )}
            {collectedOn && (!advance || isMoneyGone) && (
              <TextLink label="تراجع" onPress={() => collect(id)} />
            )}
            <TextLink label="تعديل" tone="soft" disabled={isBusy} onPress={onEdit} />
            <TextLink label="احذف الدفعة" tone="debt" disabled={isBusy} onPress={() => remove(id)} />
          </>
        )}
      </View>
    </View>
  )
}

function stateWord({ state, overdue, advance }: TrancheView): string {
  // Tested first, so lateness hides the state: a late advance reads as late and not as still to be
  // received.
  if (overdue) return 'متأخرة'
  // An advance is received rather than billed, so it has two words of its own in place of the
  // general state labels.
  if (advance) return state === 'collected' ? 'استُلمت' : 'لم تُستلم'
  return TRANCHE_STATE_LABEL[state]
}

function toneOf({ state, overdue }: TrancheView): Tone {
  if (state === 'collected') return 'paid'
  // Comes before the invoiced case, so a tranche that was billed and is late shows as a debt and
  // not in the accent tone.
  if (overdue) return 'debt'
  return state === 'invoiced' ? 'accent' : 'neutral'
}

/**
 * With a day, the tranche is marked as collected on it; without one, the mark is taken away, which
 * is what the undo link does. The catch turns a refusal into an alert, as the press handlers do
 * not wait for the promise.
 */
const collect = (id: string, day?: string) =>
  setTrancheCollected(id, day).catch((error) => alertRefusal(error))

const remove = (id: string) => deleteTranche(id).catch((error) => alertRefusal(error, 'تعذّر الحذف'))

const styles = StyleSheet.create({
  row: { gap: 6, paddingHorizontal: 14, paddingVertical: 12, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 20, rowGap: 8, marginTop: 4 },
})
