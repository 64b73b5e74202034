/** Puts money of the business into a custody, or takes back what its holder has left. */
import { useState } from 'react'

import { feedCustody, returnFromCustody } from '@/books/projects/custody/custodyMoney'
import { CUSTODY_LINE_LABEL, type StaffCustody } from '@/core/projects/site/custody'
import { custodyLimitWarning, custodyMoveProblem } from '@/core/projects/site/custodyChecks'
import type { RecordId } from '@/core/records/record'
import { toName } from '@/core/values/arabicText'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { useCurrentDay } from '@/store/views/currentDay'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { DayStrip } from '@/ui/pickers/DayStrip'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * All that differs between the two directions, so that the sheet has one body for both. The two
 * `move` functions are called with the same arguments, and `as const` keeps `direction` and the
 * keys as literal types.
 */
const SIDES = {
  feed: {
    amount: 'مبلغ التغذية',
    method: { label: 'من', title: 'من أين خرجت؟' },
    direction: 'out',
    note: 'مثال: لمشروع الفيلا',
    move: feedCustody,
  },
  return: {
    amount: 'المبلغ المُرجَع',
    method: { label: 'إلى', title: 'إلى أين رجعت؟' },
    direction: 'in',
    note: 'مثال: باقي الشهر',
    move: returnFromCustody,
  },
} as const

type CustodyMoveSheetProps = {
  /**
   * Bound to the keys of SIDES, so a kind without its texts and its move doesn't compile.
   */
  kind: keyof typeof SIDES
  custody: StaffCustody
  /** As it stands now. */
  balance: MoneyAmount
  /** With the transfer whose voucher is to be printed. */
  onDone: (printed?: RecordId) => void
}

/**
 * Starts a return with all that is left and a feed with an empty amount, checks the move before it
 * reaches the books, and hands back the transfer's id only when a voucher was asked for.
 */
export function CustodyMoveSheet({ kind, custody, balance, onDone }: CustodyMoveSheetProps) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const side = SIDES[kind]
  // What a return can offer. A holder who spent his own money has a negative balance, and there is
  // nothing for him to give back: -5000 becomes 0 and the amount starts empty. A feed has no such
  // starting figure.
  const left = kind === 'return' ? Math.max(0, balance) : 0
  // The key holds both the kind and the custody, which keeps what is typed for a feed apart from a
  // return on the same custody.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      amount: left > 0 ? toDecimalString(left, decimals) : '',
      date: isoDay(),
      note: '',
      ...USUAL_TENDER,
    }),
    `custody ${kind} ${custody.id}`,
  )
  // The tender's choices live among the same fields as the amount, so they are typed and kept
  // together. Cards are left out for both directions.
  const tender = useTender(side.direction, fields, type, { without: 'card', asksDrawer: true })
  const { isBusy, error, setError, submit } = useSubmit()
  // Only tells which of the two feed buttons shows as busy; both are disabled during a save.
  const [isPrinting, setPrinting] = useState(false)
  const amount = parseFilled(fields.amount, decimals, left)
  // Worked out again as the amount is typed, and never consulted by `save`: going over the limit
  // is pointed out but not prevented.
  const warning = kind === 'feed' ? custodyLimitWarning(custody, balance, amount, decimals) : null

  // The problem is checked before `submit`, so a refused move never starts a save or marks a
  // button as busy. Its text goes into the same `error` that a failed save fills, and both show in
  // the footer.
  const save = (prints: boolean) => {
    const problem = custodyMoveProblem(kind, amount, balance, Boolean(custody.closedAt))
    if (problem) return setError(problem)
    setPrinting(prints)
    return submit(async () => {
      const { date, note } = fields
      const { method, bankAccountId, drawerOf } = tender
      // The id from the fields is sent as the id of the move, so it can be handed on for printing
      // without reading anything back. If the move throws, `onDone` isn't called and the sheet
      // stays open.
      await side.move(custody.id, { id, amount, date, note, method, bankAccountId, drawerOf })
      onDone(prints ? id : undefined)
    })
  }

  return (
    <EditSheet
      title={CUSTODY_LINE_LABEL[kind]}
      busy={isBusy}
      isTyped={isTyped}
      onClose={() => onDone()}
      footer={
        <>
          <RefusalNote text={error} />
          {kind === 'feed' ? (
            <>
              <Button busy={isBusy && isPrinting} disabled={isBusy} onPress={() => save(true)}>
                تغذية وطباعة سند الصرف
              </Button>
              <Button
                variant="secondary"
                busy={isBusy && !isPrinting}
                disabled={isBusy}
                onPress={() => save(false)}
              >
                تغذية
              </Button>
            </>
          ) : (
            <Button busy={isBusy} onPress={() => save(false)}>
              سجّل الإرجاع
            </Button>
          )}
        </>
      }
    >
      <Muted>{standing(custody.holderName, balance, written)}</Muted>
      <Field label={side.amount} hint={warning && <Hint tone={c.warn}>{warning}</Hint>}>
        <NumericInput
          autoFocus={kind === 'feed'}
          placeholder="0"
          value={fields.amount}
          onChangeText={(text) => type({ amount: text })}
        />
      </Field>
      <TenderFields {...side.method} tender={tender} />
      <Field label="اليوم">
        <DayStrip day={fields.date} today={today} onChange={(date) => type({ date })} />
      </Field>
      <Field label="ملاحظة (اختياري)">
        <Input placeholder={side.note} value={fields.note} onChangeText={(note) => type({ note })} />
      </Field>
    </EditSheet>
  )
}

/**
 * The sign tells who owes whom: above zero the holder has the money in hand, below zero the
 * business owes him. The debt is written without its minus, so -5000 is shown as the text for
 * 5000, and zero gets a sentence without a figure.
 */
function standing(holder: string, balance: MoneyAmount, written: (amount: MoneyAmount) => string): string {
  if (balance === 0) return `لا شيء في عهدة ${holder} الآن`
  return balance > 0
    ? `في عهدة ${holder} الآن ${written(balance)}`
    : `${toName(holder, 'لـ ')} على الشركة ${written(-balance)}`
}
