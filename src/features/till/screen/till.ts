/** What the till's screen holds while it is shown. The sale itself is kept on the device. */
import { createContext, type RefObject, use } from 'react'
import { Keyboard } from 'react-native'

import type { AuditApproval } from '@/core/activity/auditEvent'
import type { Product } from '@/core/catalogue/product'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { OrderChannel } from '@/core/food/kitchen'
import type { RecordId } from '@/core/records/record'
import type { useApproval } from '@/features/till/approval/useApproval'
import type { OpenLine } from '@/features/till/bill/LineEditor'
import type { LastSale, PrintState, TillSheet, VoidedSale } from '@/features/till/lastSale'
import { type Cell, createCell, useSelected } from '@/store/base/cell'

/** Said in passing, sometimes with something to do about it. */
export type Notice = {
  readonly message: string
  readonly action?: { readonly label: string; readonly onPress: () => void }
  /** Until he closes it, or the sale ends. */
  readonly stays?: boolean
  /** One that stays, too, and shows again after this. */
  readonly earlier?: Notice
}

export type TillState = {
  readonly sheet?: TillSheet
  /** Counts the openings, so that each sheet begins anew. */
  readonly round: number
  /** On a phone: the whole bill lies over the products. */
  readonly showsBill?: boolean
  /** The line whose editor is open. */
  readonly selectedKey?: string
  /** That editor itself, while it is drawn. */
  readonly openLine: RefObject<OpenLine | null>
  /** That editor begins at the price. */
  readonly asksPrice?: boolean
  /** What was just added, lit for a moment on the bill and on its tile. */
  readonly flash?: { readonly key: string; readonly productId?: RecordId }
  /** What the sheets of choices are about. */
  readonly device?: Product
  readonly dish?: { readonly base: Product; readonly qty: number }
  readonly style?: ProductStyle
  readonly voided?: RecordId
  /** A manager's consent to cuts of up to so many percent on one sale. It never goes over to another. */
  readonly approval?: { readonly saleId?: RecordId; readonly given: AuditApproval; readonly pct: number }
  /** How orders leave, until another way is chosen. */
  readonly way?: { readonly channel: OrderChannel }
  readonly last?: LastSale | VoidedSale
  readonly printing?: PrintState
  readonly notice?: Notice
}

export type Till = Cell<TillState>

export const openTill = (): Till => createCell<TillState>({ round: 0, openLine: { current: null } })

export function change(till: Till, fields: Partial<TillState>): void {
  till.set({ ...till.get(), ...fields })
}

export function openSheet(till: Till, sheet: TillSheet, fields: Partial<TillState> = {}): void {
  const { sheet: open, round } = till.get()
  if (open === sheet) return
  Keyboard.dismiss()
  change(till, { notice: standingNotice(till), ...fields, sheet, round: round + 1 })
}

/** A sheet that hears of its end too late does not close the one that has taken its place. */
export function closeSheet(till: Till, sheet: TillSheet): void {
  if (till.get().sheet === sheet) change(till, { sheet: undefined })
}

export function say(till: Till, message: string, action?: Notice['action']): void {
  change(till, { notice: { message, action, earlier: standingNotice(till) } })
}

/** Of goods that are not on the bill. With a queue in front of him, the cashier looks up only some codes later. */
export function sayLeftOut(till: Till, message: string, action?: Notice['action']): void {
  change(till, { notice: { message, action, stays: true, earlier: standingNotice(till) } })
}

export function standingNotice(till: Till): Notice | undefined {
  const { notice } = till.get()
  return notice?.stays ? notice : notice?.earlier
}

const openLineOf = ({ selectedKey, openLine }: TillState) =>
  selectedKey === undefined ? null : openLine.current

/**
 * Takes over what stands in the keypad of the open line, as the sale goes on with it. False when it has to wait: for the
 * rest of a figure, or for a price that a manager did not agree to.
 */
export async function finishLine(till: Till): Promise<boolean> {
  const line = openLineOf(till.get())
  return line ? ((await line.takeOver()) ?? false) : true
}

/** The same for what does not wait: the line then stays as it was, and the cashier hears of it. */
export function leaveLine(till: Till): void {
  if (till.get().selectedKey === undefined) return
  const line = openLineOf(till.get())
  if (line && !line.takeOver()) sayLeftOut(till, `راجع «${line.name}»: ما كتبته فيه لم يكتمل.`)
  change(till, { selectedKey: undefined })
}

/** Before one more, or one less, of what stands in the keypad. */
export function takeTypedQty(till: Till, key: string): void {
  if (till.get().selectedKey === key) openLineOf(till.get())?.takeQty()
}

/** Goes with every change of the sale on the screen for another. */
export const ANOTHER_SALE: Partial<TillState> = {
  selectedKey: undefined,
  approval: undefined,
  notice: undefined,
}

export type Approvals = ReturnType<typeof useApproval>

type TillContent = { readonly till: Till; readonly approvals: Approvals }

export const TillContext = createContext<TillContent | undefined>(undefined)

export function useTill(): TillContent {
  const content = use(TillContext)
  if (!content) throw new Error('Only the parts of the till ask for it')
  return content
}

export function useTillState<Selected>(select: (state: TillState) => Selected): Selected {
  return useSelected(useTill().till, select)
}
