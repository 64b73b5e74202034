/** What the till's screen tells its parts: the sale that was just made, what a scan came to, and which sheet is open. */
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import type { PrintOutcome } from '@/features/print/printing'

/** The sale that was just made. It shows until the next one begins. */
export type LastSale = {
  /** Of its invoice; after an exchange, of the new goods'. */
  readonly id: RecordId
  readonly total: MoneyAmount
  /** Cash to give back. */
  readonly change: MoneyAmount
  readonly remaining: MoneyAmount
  readonly customerName?: string
  readonly printed: boolean
  /** The number that the kitchen calls out. */
  readonly orderNumber?: string
}

/** The sale that was just voided: what to hand back shows in the place of the last sale. */
export type VoidedSale = { readonly id?: undefined; readonly returnId: RecordId }

export type PrintState = PrintOutcome | 'running' | undefined

/** The name of what was added; or what went wrong; or nothing, when the screen has already said what it needs. */
export type ScanOutcome = string | { readonly miss: string; readonly canAdd?: boolean } | undefined

export type TillSheet =
  | 'pay'
  | 'customer'
  | 'discount'
  | 'free'
  | 'held'
  | 'camera'
  | 'units'
  | 'dish'
  | 'variant'
  | 'exchange'
  | 'delivery'
  | 'shift'
  | 'voidList'
  | 'void'
