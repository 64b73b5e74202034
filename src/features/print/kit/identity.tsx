/** Who sells and who buys, as lines under a name. */
import { Fragment, type ReactNode } from 'react'

import type { InvoiceRecord } from '@/core/sales/invoice'
import type { BusinessSettings } from '@/core/settings/settings'
import { N } from './figures'

export type LabelledNumber = { readonly label: string; readonly value: string }

export type SellerLines = {
  readonly phones: readonly string[]
  readonly address?: string
  readonly numbers: readonly LabelledNumber[]
  readonly contact: readonly string[]
}

export type CustomerLines = {
  readonly trade?: string
  readonly address?: string
  readonly numbers: readonly LabelledNumber[]
}

/**
 * Trims each text and drops the missing and blank ones, for flatMap flattens an empty array to
 * nothing: ' 12 ', undefined and '  ' give just '12'.
 */
const filled = (...texts: readonly (string | undefined)[]) => texts.flatMap((text) => text?.trim() || [])

/**
 * Gives none, one or two entries, the tax number first. The labels differ, which lets NumbersLine
 * use them as keys.
 */
function numbersOf(taxNumber: string | undefined, commercialReg: string | undefined): LabelledNumber[] {
  return [
    ...filled(taxNumber).map((value) => ({ label: 'الرقم الضريبي', value })),
    ...filled(commercialReg).map((value) => ({ label: 'السجل التجاري', value })),
  ]
}

/** A roll has no room for the register and the ways of contact. */
export function sellerLines(settings: BusinessSettings, { roll }: { roll?: boolean } = {}): SellerLines {
  // With only one of the two filled there is no comma, and with neither the result is an empty
  // string, which the spread below turns into no address at all.
  const address = filled(settings.merchantAddress, settings.merchantCity).join('، ')
  // Optional parts are left out as keys, not set to undefined. On a roll the register number goes
  // in as undefined, so numbersOf skips it by the same path as a blank one.
  return {
    phones: filled(settings.merchantPhone, settings.merchantPhone2),
    ...(address && { address }),
    numbers: numbersOf(settings.merchantTaxNumber, roll ? undefined : settings.merchantCommercialReg),
    contact: roll ? [] : filled(settings.merchantEmail, settings.merchantSocial),
  }
}

/** As they stood when the document was written. */
export function customerLines(
  invoice: Pick<
    InvoiceRecord,
    'customerTradeName' | 'customerAddress' | 'customerTaxNumber' | 'customerCommercialReg'
  >,
): CustomerLines {
  // One text in gives at most one out, so a blank field ends up undefined here and its key is
  // omitted below.
  const [trade] = filled(invoice.customerTradeName)
  const [address] = filled(invoice.customerAddress)
  return {
    ...(trade && { trade }),
    ...(address && { address }),
    numbers: numbersOf(invoice.customerTaxNumber, invoice.customerCommercialReg),
  }
}

/** Each part keeps its direction marks to itself. Empty ones are left out. */
export function Joined({ parts, by = ' · ' }: { parts: readonly ReactNode[]; by?: string }): ReactNode {
  // Filtering comes before numbering, so the separator stands only between parts that remain: 'a',
  // '' and 'b' give 'a · b'. An element counts as filled even if it renders nothing, so callers
  // must drop empty ones beforehand.
  return parts.filter(Boolean).map((part, at) => (
    <Fragment key={String(at)}>
      {at > 0 && by}
      <bdi dir="rtl">{part}</bdi>
    </Fragment>
  ))
}

export function NumbersLine({ numbers }: { numbers: readonly LabelledNumber[] }): ReactNode {
  const parts = numbers.map(({ label, value }) => (
    <Fragment key={label}>
      {label}: <N>{value}</N>
    </Fragment>
  ))
  return <Joined parts={parts} />
}

/**
 * Each phone is isolated left to right inside the right-to-left part that Joined wraps around it,
 * which keeps its digit groups in order.
 */
export function PhonesLine({ phones }: { phones: readonly string[] }): ReactNode {
  return <Joined parts={phones.map((phone) => <N key={phone}>{phone}</N>)} />
}

export function ContactLine({ contact }: { contact: readonly string[] }): ReactNode {
  // Addresses and handles need the left-to-right isolation of N but not its inline block, so they
  // stay ordinary inline text that flows with the line.
  const parts = contact.map((text) => (
    <span key={text} dir="ltr" style={{ unicodeBidi: 'isolate' }}>
      {text}
    </span>
  ))
  return <Joined parts={parts} />
}
