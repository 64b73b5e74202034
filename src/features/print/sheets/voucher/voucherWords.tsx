/** What a voucher says, whichever form it has. */
import { Fragment, type ReactNode } from 'react'

import { paidByLabel } from '@/core/money/paymentMethods'
import { ADVANCE_NOTE, ON_ACCOUNT_NOTE } from '@/core/parties/partyEntry'
import type { VoucherFields } from '@/core/parties/vouchers'
import type { BusinessSettings } from '@/core/settings/settings'
import { tafqit } from '@/core/values/amountInWords'
import { formatDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { N } from '@/features/print/kit/figures'

export const VOUCHER_WORDS = {
  receipt: { title: 'إيصال قبض', party: 'استلمنا من', signers: ['الدافع', 'المستلم'] },
  payout: { title: 'إيصال صرف', party: 'صرفنا إلى', signers: ['المستلم', 'المحاسب'] },
} as const

type Money = Pick<BusinessSettings, 'decimals' | 'currencySymbol'>

export function Sum({ amount, money }: { amount: MoneyAmount; money: Money }): ReactNode {
  return (
    <span>
      <N>{formatMoney(amount, money.decimals)}</N> {money.currencySymbol}
    </span>
  )
}

/** Nothing where nobody wrote what it is for. */
export function forWhat(voucher: VoucherFields, settings: BusinessSettings): ReactNode {
  const { variant, forNumbers = [], advance, paysDebt, forNumber } = voucher
  const note = voucher.note?.trim()
  if (variant === 'payout')
    return forNumber ? (
      <>
        <DocumentOf word="راجع" voucher={voucher} settings={settings} />
        {note && ` · ${note}`}
      </>
    ) : (
      note
    )
  if (forNumbers.length > 0)
    return (
      <>
        {forNumbers.length > 1 ? 'فواتير' : 'فاتورة'} رقم <Numbers numbers={forNumbers} />
        {advance && (
          <>
            {' '}
            و{paysDebt ? ON_ACCOUNT_NOTE : ADVANCE_NOTE} <Sum amount={advance} money={settings} />
          </>
        )}
      </>
    )
  if (advance) return paysDebt ? ON_ACCOUNT_NOTE : `${ADVANCE_NOTE} على الحساب`
  return forNumber ? <DocumentOf word="فاتورة" voucher={voucher} settings={settings} /> : note
}

/** A line may break beside a figure, even before a comma. The comma stays with the number that it follows. */
function Numbers({ numbers }: { numbers: readonly string[] }): ReactNode {
  return numbers.map((number, at) => (
    <Fragment key={number}>
      {at > 0 && ' '}
      <span style={{ whiteSpace: 'nowrap' }}>
        <N>{number}</N>
        {at < numbers.length - 1 && '،'}
      </span>
    </Fragment>
  ))
}

type DocumentProps = { word: string; voucher: VoucherFields; settings: BusinessSettings }

function DocumentOf({ word, voucher: { forNumber, forDate }, settings }: DocumentProps): ReactNode {
  return (
    <>
      {word} رقم <N>{forNumber}</N>
      {forDate && (
        <>
          {' '}
          بتاريخ <N>{formatDay(forDate, settings.dateFormat)}</N>
        </>
      )}
    </>
  )
}

export type Fact = { readonly label: string; readonly value: ReactNode }

/** Nothing where it is not known, or the money belongs to no document and no account. */
export function remainingOf(voucher: VoucherFields, settings: BusinessSettings): Fact | undefined {
  const { variant, forNumber, forNumbers = [], advance, remaining, remainingIsAccount } = voucher
  if (variant === 'payout' || remaining === undefined) return undefined
  if (!(forNumber || forNumbers.length > 0 || advance)) return undefined
  const settled = remainingIsAccount ? 'لا شيء، الحساب مسدَّد' : 'لا شيء، مسدَّدة بالكامل'
  return {
    label: remainingIsAccount ? 'المتبقي على الحساب' : 'المتبقي على الفاتورة',
    value: remaining > 0 ? <Sum amount={remaining} money={settings} /> : settled,
  }
}

/** All that both forms say, made once. */
export function voucherFacts(voucher: VoucherFields, settings: BusinessSettings) {
  const { variant, amount, date, serial, partyName } = voucher
  const words = VOUCHER_WORDS[variant]
  return {
    ...words,
    serial: <N>{serial}</N>,
    day: <N>{formatDay(date, settings.dateFormat)}</N>,
    name: partyName?.trim(),
    amount: <Sum amount={amount} money={settings} />,
    inWords: tafqit(amount, { decimals: settings.decimals }),
    paidBy: paidByLabel(voucher, settings),
    reason: forWhat(voucher, settings),
    remaining: remainingOf(voucher, settings),
  }
}
