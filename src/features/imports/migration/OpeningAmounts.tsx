/*
 * Draws one editable row for each place where opening money or goods can lie, and a last row with
 * their sum. useLines decides which rows there are, and AmountRow turns text into amounts.
 * OpeningAmounts keeps the amounts being typed in a map of its own, so that the sum follows every
 * keystroke before anything is saved. Saving goes through setAmount, which comes from the caller
 * together with the stored figures.
 */
import { useState } from 'react'

import { bankAccountLabel, visibleMethods } from '@/core/money/paymentMethods'
import { formatMoney, formatMoneyWithSymbol, type MoneyAmount, parseMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { useNumberText } from '@/features/settings/useNumberText'
import { useSetting } from '@/store/views/settings'
import { NumericInput } from '@/ui/forms/Input'
import { Group } from '@/ui/settings/Group'
import { inlineFieldStyle, Row } from '@/ui/settings/rows'
import { amountAt, type OpeningPlace, type useOpening } from './useOpening'

/** They are no wallets: their money lies in the till or in a bank. */
const WITHOUT_WALLET = new Set(['cash', 'bank', 'card', 'cheque'])

type Line = {
  readonly place: OpeningPlace
  readonly label: string
  readonly hint?: string
  /** An account may be overdrawn. */
  readonly signed?: boolean
}

/**
 * One string for a place, used both as React key and as key of the typed amounts. An account with
 * the id 7 gives "banks 7" and a wallet with the same id "wallets 7", so the two never share an
 * entry.
 */
const keyOf = (place: OpeningPlace) => ('id' in place ? `${place.in} ${place.id}` : place.in)

type OpeningAmountsProps = Pick<ReturnType<typeof useOpening>, 'opening' | 'ofNew' | 'setAmount'>

/** What the business held on the day on which its books begin, with the sum of what the fields hold. */
export function OpeningAmounts({ opening, ofNew, setAmount }: OpeningAmountsProps) {
  const symbol = useSetting('currencySymbol')
  const decimals = useSetting('decimals')
  // An entry stays here after its amount is saved and goes on outranking the stored figure. A
  // remount is what drops it.
  const [typed, setTyped] = useState<ReadonlyMap<string, MoneyAmount>>(new Map())
  // The typed entry keeps the row for loose bank money in place while it is being emptied. Judged
  // by the stored figure alone, the row would vanish under the user's hands once that became zero.
  const lines = useLines(Boolean(opening?.bank) || typed.has('bank'), ofNew)
  // With 500 stored and 700 typed, 700 counts. A typed zero counts as zero too, because ?? passes
  // on to the stored amount just where nothing was typed.
  const total = sumOf(lines, ({ place }) => typed.get(keyOf(place)) ?? amountAt(opening, place))
  return (
    <Group>
      {lines.map((line, index) => (
        <AmountRow
          key={keyOf(line.place)}
          {...line}
          divided={index > 0}
          stored={amountAt(opening, line.place)}
          onTyped={(amount) => setTyped((before) => new Map(before).set(keyOf(line.place), amount))}
          onSave={(amount) => setAmount(line.place, amount)}
        />
      ))}
      <Row divided label="المجموع" value={formatMoneyWithSymbol(total, decimals, symbol)} />
    </Group>
  )
}

/** Money in no named account is asked for where there are none, and while some is left to be spread over them. */
function useLines(hasLooseBank: boolean, ofNew: MoneyAmount): readonly Line[] {
  const symbol = useSetting('currencySymbol')
  const decimals = useSetting('decimals')
  const accounts = useSetting('bankAccounts') ?? []
  const methods = visibleMethods(useSetting('paymentMethods'))
  const hasAccounts = accounts.length > 0
  const bank = hasAccounts
    ? { label: 'في المصرف دون حساب', hint: 'وزّعه على حساباتك ثم اجعله صفرًا' }
    : { label: 'في المصرف', hint: 'الحوالات والصكوك' }
  const amount = formatMoneyWithSymbol(ofNew, decimals, symbol)
  // The goods row names the part that came with new products just where there is such a part. At
  // zero the hint ends after the words on prices.
  const later = ofNew ? `. منها ${amount} مع أصناف جديدة` : ''
  return [
    { place: { in: 'cash' }, label: 'نقدًا في الخزينة' },
    ...accounts.map((account) => ({
      place: { in: 'banks', id: account.id } as const,
      label: `في ${bankAccountLabel(account)}`,
      signed: true,
    })),
    ...(!hasAccounts || hasLooseBank ? [{ place: { in: 'bank' } as const, ...bank, signed: true }] : []),
    ...methods
      .filter(({ id }) => !WITHOUT_WALLET.has(id))
      .map(({ id, label }) => ({ place: { in: 'wallets', id } as const, label: `في ${label}` })),
    { place: { in: 'stock' }, label: 'بضاعة على الرفوف', hint: `بسعر شرائها، لا بسعر بيعها${later}` },
  ]
}

/**
 * The place is left out because the parent has already bound it into onTyped and onSave. A row
 * deals in amounts alone.
 */
type AmountRowProps = Omit<Line, 'place'> & {
  divided: boolean
  stored: MoneyAmount
  onTyped: (amount: MoneyAmount) => void
  onSave: (amount: MoneyAmount) => void
}

function AmountRow({ label, hint, signed, divided, stored, onTyped, onSave }: AmountRowProps) {
  const symbol = useSetting('currencySymbol')
  const decimals = useSetting('decimals')
  // The field and the sum read the text through this same function, so they cannot disagree about
  // what was typed.
  const read = (text: string) => parseMoney(text, decimals)
  const { value, onChangeText } = useNumberText(stored, {
    read,
    // A stored zero is written as empty text, which lets the placeholder show instead of a digit
    // that must first be deleted.
    write: (amount) => (amount ? formatMoney(amount, decimals) : ''),
    save: onSave,
  })
  return (
    <Row divided={divided} label={label} hint={hint} unit={symbol}>
      <NumericInput
        value={value}
        signed={signed}
        placeholder="0"
        style={inlineFieldStyle}
        onChangeText={(text) => {
          onChangeText(text)
          // This feeds the sum alone. Saving has its own way, through the save callback handed to
          // useNumberText.
          onTyped(read(text))
        }}
      />
    </Row>
  )
}
