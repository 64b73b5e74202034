/** The form that turns the bill at the till into a delivery. A phone number that is known fills in the rest. */
import type { DeliveryInput } from '@/books/food/deliveries'
import type { CustomerRecord, DeliveryAddress } from '@/core/parties/parties'
import type { Rows } from '@/core/records/lists'
import { cleanText, withoutAbsent } from '@/core/records/record'
import { partyKeys } from '@/core/sales/search'
import type { DeliveryZone } from '@/core/settings/areaSettings'
import type { DeliveryForm, TillCart } from '@/core/till/cart'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { phoneKey } from '@/core/values/phoneKey'
import { toLatinDigits } from '@/core/values/typedNumbers'

/**
 * The cart and the date are not in the form, so whoever sends the order has to add them.
 */
export type DeliveryDetails = Omit<DeliveryInput, 'cart' | 'date'>

/** What the form knows of the business. */
export type DeliveryBooks = {
  /**
   * May be undefined; the lookups then find nobody and the form works as for an unknown customer.
   */
  readonly customers: Rows<CustomerRecord>
  readonly zones: readonly DeliveryZone[]
  readonly decimals: number
}

/**
 * Serves as a marker too: openedForm compares with this very object to tell that the bill has no
 * delivery yet.
 */
const BLANK: DeliveryForm = { name: '', phone: '', address: '', landmark: '', fee: '', note: '' }

/** Fewer digits may belong to many. */
const LEAST_DIGITS = 7

/** What was typed for this bill before, unless it has another customer by now. */
export function openedForm(
  { customerId, customerName, delivery = BLANK }: Pick<TillCart, 'customerId' | 'customerName' | 'delivery'>,
  books: DeliveryBooks,
): DeliveryForm {
  // BLANK has no openedFor, so for a bill without a customer the second test alone would hold and
  // return it at once, losing customerName.
  if (delivery !== BLANK && delivery.openedFor === customerId) return delivery
  const customer = books.customers?.find(({ id }) => id === customerId)
  // Records whose bill this was. The check above reads it at the next opening, and withPhone reads
  // it to tell the bill's customer from one found by number.
  const form = { ...delivery, openedFor: customerId }
  if (!customer) return { ...form, name: customerName ?? delivery.name }
  // The phone is set here because linkedTo leaves it alone.
  return linkedTo({ ...form, phone: customer.phone ?? delivery.phone }, customer, books)
}

/** The bill's own customer stays whatever number is typed. */
export function withPhone(form: DeliveryForm, typed: string, books: DeliveryBooks): DeliveryForm {
  const phone = toLatinDigits(typed)
  const key = phoneKey(phone)
  const customer =
    key.length >= LEAST_DIGITS
      ? books.customers?.find((each) => partyKeys(each).phones.includes(key))
      : undefined
  // Somebody already linked is not linked again, or typing on in the number would overwrite a name
  // corrected by hand.
  if (customer && customer.id !== form.customerId) return linkedTo({ ...form, phone }, customer, books)
  if (customer || form.customerId === form.openedFor) return { ...form, phone }
  // The link came from an earlier number, so it goes with it. Name and address stay.
  return { ...form, phone, customerId: undefined }
}

/**
 * The record's name replaces the typed one, but a typed address wins over the first stored one.
 * Zone and fee change only along with the address.
 */
function linkedTo(form: DeliveryForm, customer: CustomerRecord, books: DeliveryBooks): DeliveryForm {
  const linked = { ...form, customerId: customer.id, name: customer.name }
  const [latest] = customer.addresses ?? []
  return latest?.text && !form.address.trim() ? withAddress(linked, latest, books) : linked
}

/** A zone that was deleted since leaves the form's own as it is. */
export function withAddress(
  form: DeliveryForm,
  { text, landmark = '', zoneId }: DeliveryAddress,
  books: DeliveryBooks,
): DeliveryForm {
  // The landmark is replaced even when the new address has none, so the old one does not end up
  // beside another street.
  const moved = { ...form, address: text, landmark }
  const isKnown = books.zones.some(({ id }) => id === zoneId)
  return isKnown ? withZone(moved, zoneId, books) : moved
}

export function withZone(
  form: DeliveryForm,
  zoneId: string | undefined,
  { zones, decimals }: Pick<DeliveryBooks, 'zones' | 'decimals'>,
): DeliveryForm {
  // Choosing a zone replaces a fee typed by hand. Without a match, or with a fee of 0, no figure
  // is written.
  const fee = zones.find(({ id }) => id === zoneId)?.fee
  return { ...form, zoneId, fee: fee ? toDecimalString(fee, decimals) : '' }
}

/**
 * A linked customer needs no typed name. Phone, zone and fee may be missing.
 */
export function formProblem({ customerId, name, address }: DeliveryForm): string | undefined {
  if (!customerId && !name.trim()) return 'اكتب اسم الزبون.'
  return address.trim() ? undefined : 'اكتب العنوان.'
}

export function detailsOf(form: DeliveryForm, decimals: number): DeliveryDetails {
  const { customerId, name, phone, address, landmark, zoneId, fee, note } = form
  // The zone is given twice, within the address and for the order itself. A negative fee becomes
  // 0.
  return withoutAbsent({
    customerId,
    name: name.trim(),
    phone: cleanText(phone),
    address: withoutAbsent({ text: address.trim(), landmark: cleanText(landmark), zoneId }),
    zoneId,
    fee: Math.max(0, parseMoney(fee, decimals)),
    note: cleanText(note),
  })
}
