/** The intake of a device as it is typed. */

import { newId, type RecordId } from '@/core/records/record'
import type { WorkOrderInput } from '@/core/repairs/intake'
import { COMMON_ACCESSORIES, type WorkOrder } from '@/core/repairs/workOrders'
import type { IsoDay } from '@/core/values/days'
import { parseFilled, toDecimalString } from '@/core/values/money'
import type { TenderChoice } from '@/features/parties/useTender'
import { isAlike } from '@/store/views/likeness'
import type { DraftedForm } from '@/ui/forms/useDrafts'

/** The tender is that of the deposit. */
export type IntakeForm = TenderChoice & {
  /** Of the ticket, also of one that is yet to be saved. */
  readonly id: RecordId
  readonly saved?: true
  readonly customer: { readonly id?: RecordId; readonly name: string }
  readonly phone: string
  readonly device: string
  readonly serial: string
  readonly fault: string
  /** Of those that are offered. */
  readonly accessories: readonly string[]
  /** Those that are not, in one line. */
  readonly otherAccessories: string
  readonly condition: string
  readonly estimate: string
  readonly promisedOn: IsoDay | undefined
  readonly note: string
  readonly notifyReady: boolean
  /** Of a new ticket only. */
  readonly deposit: string
}

const isOffered = (name: string) => COMMON_ACCESSORIES.some((offered) => offered === name)

export function openIntake(ticket: WorkOrder | undefined, decimals: number): IntakeForm {
  const { accessories = [], estimate } = ticket ?? {}
  return {
    id: ticket?.id ?? newId(),
    saved: ticket && true,
    // Whoever mends the name means another customer, unless the ticket holds on to this one.
    customer: { name: ticket?.customerName ?? '' },
    phone: ticket?.customerPhone ?? '',
    device: ticket?.device ?? '',
    serial: ticket?.serial ?? '',
    fault: ticket?.fault ?? '',
    accessories: accessories.filter(isOffered),
    otherAccessories: accessories.filter((name) => !isOffered(name)).join('، '),
    condition: ticket?.condition ?? '',
    estimate: estimate === undefined ? '' : toDecimalString(estimate, decimals),
    promisedOn: ticket?.promisedOn,
    note: ticket?.note ?? '',
    notifyReady: ticket?.notifyReady !== false,
    deposit: '',
  }
}

export function hasUnsavedWork(
  { id: _id, ...form }: IntakeForm,
  { id: _openingId, ...opening }: IntakeForm,
): boolean {
  return !isAlike(form, opening, 2)
}

/** A device that was never taken in: the phone rang, or the camera took the page's memory. */
export const INTAKE_DRAFT: DraftedForm<IntakeForm> = {
  kind: { name: 'repair', shape: 1 },
  path: '/repair/new',
  hasUnsavedWork: (form, opening) => !form.saved && hasUnsavedWork(form, opening),
  collection: 'workOrders',
  isWhole: ({ accessories, customer }) => Array.isArray(accessories) && typeof customer?.name === 'string',
  isSameKind: () => true,
  movedToToday: (form) => form,
}

/** Every field is named, so that one that was emptied leaves the ticket. */
export function intakeInputOf(
  form: IntakeForm,
  ticket: WorkOrder | undefined,
  decimals: number,
): WorkOrderInput {
  const { customer, device, serial, fault, condition, promisedOn, note, notifyReady } = form
  const others = form.otherAccessories.split(/[،,\n]/)
  return {
    id: form.id,
    customerId: customer.id,
    customerName: customer.name,
    customerPhone: form.phone.trim() || undefined,
    device,
    serial,
    fault,
    accessories: [...form.accessories, ...others],
    condition,
    estimate: form.estimate.trim() ? parseFilled(form.estimate, decimals, ticket?.estimate) : undefined,
    promisedOn,
    note,
    notifyReady,
  }
}
