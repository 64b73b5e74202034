/** Everything that the parts of the invoice sheet share: the document with its figures, and how it is set. */

import { paperEffect } from '@/core/parties/balances'
import type { PaidAcross } from '@/core/parties/remaining'
import { claimTitle, claimView } from '@/core/projects/contract/claims'
import type { DueInvoice, GivenBack } from '@/core/sales/dues'
import { docTypeLabel } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { decimalsOnPaper } from '@/core/sales/totals'
import { letterheadOf, logoScaleOf, type Paper, templateOf } from '@/core/settings/documentDesign'
import { formatDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { PrintMark, SheetSetting } from '@/features/print/document'
import { customerLines, sellerLines } from '@/features/print/kit/identity'
import { type DocLayout, LAYOUTS } from '@/features/print/kit/layouts'
import { docPalette, SHEET_HAIR, SHEET_SOFT } from '@/features/print/kit/palette'
import { paidHow } from '@/features/print/kit/settlement'
import { sheetType } from '@/features/print/kit/sheetType'
import { contentWidthMm, isRoll } from '@/features/print/page/paper'

export type InvoiceSheet = {
  readonly invoice: DerivedInvoice & Partial<Pick<DueInvoice, 'isReturned' | 'adjusted' | 'offset'>>
  readonly payments: readonly Payment[]
  readonly givenBack?: GivenBack
  readonly across?: PaidAcross
  /** In place of the business's own layout. */
  readonly template?: string
  readonly marks?: readonly PrintMark[]
  /** Where the invoice is a project's claim. */
  readonly claimNo?: number
}

type Fact = { readonly label: string; readonly value: string; readonly isText?: true }

type Stamp = { readonly label: string; readonly colour: string }

export type InvoiceLook = ReturnType<typeof invoiceLook>

const BLACK = '#000000'
const PAID: Stamp = { label: 'مسدَّدة', colour: '#1a7f4b' }
const OVERDUE: Stamp = { label: 'متأخرة', colour: '#c0392b' }
const RETURNED: Stamp = { label: 'رجعت كل أصنافها', colour: SHEET_SOFT }

/** A roll has no room for a box of particulars, nor for a head of its own shape. */
function onRoll(layout: DocLayout): DocLayout {
  const keepsHead = layout.head === 'band' || layout.head === 'box'
  return { ...layout, head: keepsHead ? layout.head : 'plain', particulars: false }
}

export function invoiceLook(sheet: InvoiceSheet, setting: SheetSetting) {
  const { invoice, payments } = sheet
  const { paper, k, stationery } = setting
  const decimals = decimalsOnPaper(invoice, setting.settings.decimals)
  const settings = { ...setting.settings, decimals }
  const roll = isRoll(paper)
  const pad = roll ? undefined : stationery
  const chosen = LAYOUTS[templateOf(sheet.template ?? settings.template)]
  /** As pre-printed paper and most rolls want it. */
  const isBlack = Boolean(pad) || (roll && chosen.rollInk === 'black')
  const palette = docPalette(settings, sheet.template, isBlack)
  const layout = roll ? onRoll(chosen) : chosen
  const widthMm = contentWidthMm({ paper, stationery: pad })
  const compact = paper.startsWith('a5')
  const dense = layout.density === 'dense'
  const letterhead = letterheadOf(settings)
  const claim = claimView(invoice, payments)
  const account = accountOf(sheet)
  return {
    ...sheet,
    settings,
    paper,
    pad,
    layout,
    palette,
    roll,
    isStriped: layout.head === 'stripe' && !pad,
    isLetterhead: layout.head === 'letterhead' && !pad,
    compact,
    dense,
    claim,
    account,
    hasAccountBeside: account !== undefined && hasRoomBeside(invoice, paper, widthMm, k),
    widthMm,
    marks: pad?.keepMarks === false ? [] : (sheet.marks ?? []),
    /** Its lines are those of the claim, without what is held back. */
    items: claim?.items ?? invoice.items,
    type: sheetType(paper, layout.density, k, widthMm),
    k,
    copyLabel: setting.copyLabel,
    isCentred: settings.logoPosition === 'center',
    letterhead,
    logo: !pad && letterhead !== 'name' ? settings.logo : undefined,
    logoScale: logoScaleOf(settings),
    hasName: !pad && letterhead !== 'logo',
    seller: pad ? undefined : sellerLines(settings, { roll }),
    customer: customerLines(invoice),
    title: claimTitle(claim, sheet.claimNo) ?? docTypeLabel(invoice),
    fact: factOf(sheet, setting),
    stamp: stampOf(invoice),
    soft: isBlack ? BLACK : SHEET_SOFT,
    hair: isBlack ? BLACK : SHEET_HAIR,
    line: isBlack ? BLACK : '#cfd8d3',
    /** Behind every second row. */
    zebra: pad ? 'transparent' : '#f4f7f5',
    /** What is owed. */
    due: pad || roll ? palette.ink : '#c0392b',
    /** The sheet's padding. A pad has its own margins. */
    padding: pad || roll ? 0 : 3,
    /** A roll's paper begins at the first line, above which a hamza reaches. */
    paddingTop: roll ? 2 : pad ? 0 : 3,
    spacing: roll || dense || compact ? '3mm' : '5mm',
  }
}

type Account = { readonly before: MoneyAmount; readonly effect: MoneyAmount }

/** For a known customer who owed, or had money with the business, before this document. */
function accountOf({ invoice, payments }: InvoiceSheet): Account | undefined {
  const { type, customerId, priorBalance } = invoice
  if (!customerId || !priorBalance || type === 'quote') return undefined
  return { before: priorBalance, effect: paperEffect(invoice, payments) }
}

/**
 * Across, a page is wide and low: under the totals, the account would push the places to sign off it. A long note, large
 * type and a pad with wide margins need the width themselves.
 */
function hasRoomBeside(
  { notes = '' }: InvoiceSheet['invoice'],
  paper: Paper,
  widthMm: number,
  k: number,
): boolean {
  return paper.endsWith('landscape') && widthMm >= 170 && notes.length <= 80 && k <= 1.1
}

/** What is worth saying beside the date: until when it is valid or due, or how it was paid. */
function factOf({ invoice, payments }: InvoiceSheet, { settings }: SheetSetting): Fact | undefined {
  const day = (label: string, value: string): Fact => ({
    label,
    value: formatDay(value, settings.dateFormat),
  })
  if (invoice.type === 'quote') return invoice.validUntil ? day('صالح حتى', invoice.validUntil) : undefined
  if (invoice.type === 'return') return undefined
  if (invoice.remaining > 0 && invoice.dueDate) return day('الاستحقاق', invoice.dueDate)
  return { label: 'الدفع', value: paidHow(invoice, payments, settings), isText: true }
}

function stampOf({
  type,
  total,
  remaining,
  overdue,
  isReturned,
}: InvoiceSheet['invoice']): Stamp | undefined {
  if (type !== 'sale' || total <= 0) return undefined
  if (isReturned) return RETURNED
  if (remaining <= 0) return PAID
  return overdue ? OVERDUE : undefined
}
