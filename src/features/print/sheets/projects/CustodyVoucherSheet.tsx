/** One feed of a staff custody, or one return from it, with the balance before and after. */
import type { ReactNode } from 'react'

import { custodyBalanceLine } from '@/core/projects/site/custody'
import { type CustodyVoucherView, custodyVoucherTitle } from '@/core/projects/site/custodySheets'
import { tafqit } from '@/core/values/amountInWords'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { DocumentKind, SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { LAYOUTS } from '@/features/print/kit/layouts'
import { Particulars } from '@/features/print/kit/Particulars'
import { docPalette, softInk } from '@/features/print/kit/palette'
import { onHalfSheet, SheetFrame } from '@/features/print/kit/SheetFrame'
import { Signatures } from '@/features/print/kit/Signatures'
import { NoteAndDay } from './NoteAndDay'

type CustodyVoucherDoc = { readonly sheet: CustodyVoucherView }

export const CUSTODY_VOUCHER: DocumentKind<CustodyVoucherDoc> = {
  // Whatever paper is asked for, a voucher goes on A5.
  paperFor: () => 'a5',
  copyLabels: () => ['نسخة صاحب العهدة', 'نسخة المحل'],
  // The parts that are missing or empty are dropped before joining, so a voucher without a number
  // leaves no double space in its title.
  title: ({ sheet: { kind, number, holderName } }) =>
    [custodyVoucherTitle(kind), number, holderName].filter(Boolean).join(' '),
  // The setting is adapted to the half sheet once, before anything is drawn. The frame, the
  // particulars, the signatures and the sizes taken from k thus all work from the same adapted
  // setting.
  draw: ({ sheet }, setting) => <CustodyVoucherSheet sheet={sheet} setting={onHalfSheet(setting)} />,
}

const TREASURER = 'أمين الخزينة'
const APPROVED = ['المعتمد'] as const

/**
 * The wording for each direction of the money. In a feed the holder receives and the treasurer
 * hands over; in a return the two change roles, and the account turns from source into
 * destination. The keys must match the kinds of voucher, as the sheet looks its side up by kind
 * without a fallback. The approver has no second line, since he handles no money.
 */
const SIDES = {
  feed: {
    holder: 'صُرف إلى',
    account: 'من حساب',
    signedBy: [['المستلم (صاحب العهدة)', 'استلم المبلغ'], [TREASURER, 'سلّم المبلغ'], APPROVED],
  },
  return: {
    holder: 'استُلم من',
    account: 'إلى حساب',
    signedBy: [['صاحب العهدة', 'سلّم المبلغ'], [TREASURER, 'استلم المبلغ'], APPROVED],
  },
} as const

/**
 * Prints the balances before and after as the sheet gives them and does not check them against the
 * amount. Whoever builds the view has to make the three agree: a feed of 300 on a balance of 200
 * should arrive with 500 after it.
 */
function CustodyVoucherSheet({ sheet, setting }: CustodyVoucherDoc & { setting: SheetSetting }): ReactNode {
  const { settings, k, stationery } = setting
  // The amount in figures, the amount in words and both balances use this one value. With
  // different decimals, the words could state another sum than the figures above them.
  const { decimals } = settings
  const px = pxAt(k)
  const soft = softInk(setting)
  // Stationery leads to the palette without colours, and below it also rules out the square
  // corners of a framed design.
  const palette = docPalette(settings, undefined, Boolean(stationery))
  const isForm = LAYOUTS[palette.design].head === 'frame' && !stationery
  const title = custodyVoucherTitle(sheet.kind)
  const side = SIDES[sheet.kind]
  return (
    <SheetFrame
      setting={setting}
      title={sheet.number ? `${title} رقم ${sheet.number}` : title}
      date={sheet.date}
      closing={<Signatures setting={setting} blocks={side.signedBy} lines={['التوقيع: .................']} />}
    >
      <Particulars
        setting={setting}
        items={[
          [side.holder, sheet.holderName],
          ['الصفة', sheet.title],
          [side.account, sheet.account],
        ]}
      />
      <div
        data-nobreak
        style={{
          marginTop: '4mm',
          padding: '2.5mm 3mm',
          border: `0.4mm solid ${palette.accent}`,
          borderRadius: isForm ? 0 : '1.5mm',
          textAlign: 'center',
        }}
      >
        <div style={{ color: soft, fontSize: px(11) }}>المبلغ</div>
        <div style={{ fontSize: px(20), fontWeight: 800 }}>
          <N>{formatMoney(sheet.amount, decimals)}</N> {settings.currencySymbol}
        </div>
        <div style={{ fontSize: px(11.5) }}>{tafqit(sheet.amount, { decimals })}</div>
      </div>
      <div style={{ marginTop: '3mm', fontSize: px(12) }}>
        <Balance label="العهدة قبل هذا السند" balance={sheet.before} decimals={decimals} soft={soft} />
        <Balance label="العهدة بعده" balance={sheet.after} decimals={decimals} soft={soft} isBold />
      </div>
      <NoteAndDay setting={setting} label="البيان" note={sheet.note} date={sheet.date} />
    </SheetFrame>
  )
}

type BalanceProps = { label: string; balance: MoneyAmount; decimals: number; soft: string; isBold?: boolean }

/**
 * One line with the label at one end and the balance at the other. The balance is worded by
 * custodyBalanceLine, as in the statement's summary, so both papers describe the same balance
 * alike. Bold marks the one that holds after the voucher.
 */
function Balance({ label, balance, decimals, soft, isBold }: BalanceProps): ReactNode {
  return (
    <div style={{ display: 'flex', justifyContent: 'space-between', gap: '4mm', padding: '0.6mm 0' }}>
      <span style={{ color: soft }}>{label}</span>
      <span style={{ fontWeight: isBold ? 700 : undefined }}>{custodyBalanceLine(balance, decimals)}</span>
    </div>
  )
}
