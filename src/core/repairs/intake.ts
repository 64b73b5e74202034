/** What is typed of a device that comes in, and how it lands on its ticket. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanName, cleanText, withoutAbsent } from '@/core/records/record'
import { linesLimitProblem } from '@/core/sales/totals'
import { normalizeSerial, type SerialUnit, unitByScan } from '@/core/stock/serials'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { lineProblem, linesTotal, type WorkOrder, type WorkOrderLine } from './workOrders'

export type WorkOrderLineInput = Omit<WorkOrderLine, 'kind' | 'unitPrice'> & {
  readonly unitPrice?: MoneyAmount
  /** Whatever is not labour is a part. */
  readonly kind?: string
}

type TypedField =
  | 'customerPhone'
  | 'serial'
  | 'serial2'
  | 'accessories'
  | 'condition'
  | 'estimate'
  | 'promisedOn'
  | 'note'
  | 'notifyReady'

/**
 * Of a stored ticket, a field that is not named stays, and one that is named without a value is cleared. Only the
 * numbers, the accessories and the lines are cleared by an empty text or list.
 */
export type WorkOrderInput = Pick<WorkOrder, 'customerName' | 'device' | 'fault'> &
  Partial<Pick<WorkOrder, 'id' | 'date' | 'customerId' | TypedField>> & {
    readonly lines?: readonly WorkOrderLineInput[]
  }

export function linesProblem(lines: readonly WorkOrderLineInput[], decimals: number): string | null {
  for (const line of lines) {
    const { name, qty, unitPrice } = line
    const problem = lineProblem({ name, qty, unitPrice })
    if (problem) return problem
  }
  const cleaned = cleanLines(lines)
  return linesLimitProblem(cleaned, linesTotal(cleaned, decimals))
}

/** Of lines that have passed their check. */
export function cleanLines(lines: readonly WorkOrderLineInput[]): WorkOrderLine[] {
  return lines.map(({ productId, name, qty, unitPrice = 0, kind }) =>
    withoutAbsent({
      productId: productId || undefined,
      name: cleanName(name),
      qty,
      unitPrice: roundHalfUp(unitPrice),
      kind: kind === 'labour' ? kind : 'part',
    }),
  )
}

type IntakeFields = Partial<
  Pick<WorkOrder, 'device' | 'fault' | 'customerName' | 'unitId' | 'lines' | TypedField>
>

/** The fields that a save writes. One that is there without a value is taken off the ticket. */
export function intakeFields(
  input: WorkOrderInput,
  stored: WorkOrder | undefined,
  units: Rows<SerialUnit>,
): IntakeFields {
  const { accessories, estimate, lines } = input
  const serial = numberAfter(input.serial, stored?.serial)
  return {
    customerName: cleanName(input.customerName),
    device: cleanName(input.device),
    fault: cleanName(input.fault),
    serial,
    serial2: numberAfter(input.serial2, stored?.serial2),
    // While the register is still on its way, the same number is still the same device.
    unitId: units || serial !== stored?.serial ? serial && unitByScan(serial, units)?.id : stored?.unitId,
    ...(accessories && { accessories: orAbsent(accessories.flatMap((name) => cleanText(name) ?? NO_ROWS)) }),
    ...('customerPhone' in input && { customerPhone: cleanText(input.customerPhone) }),
    ...('condition' in input && { condition: cleanText(input.condition) }),
    ...('note' in input && { note: cleanText(input.note) }),
    ...('promisedOn' in input && { promisedOn: input.promisedOn || undefined }),
    ...('estimate' in input && { estimate: estimate === undefined ? undefined : roundHalfUp(estimate) }),
    ...('notifyReady' in input && { notifyReady: input.notifyReady }),
    ...(lines && { lines: orAbsent(cleanLines(lines)) }),
  }
}

function numberAfter(typed: string | undefined, stored: string | undefined): string | undefined {
  return typed === undefined ? stored : normalizeSerial(typed) || undefined
}

const orAbsent = <Item>(items: readonly Item[]) => (items.length > 0 ? items : undefined)

/** Whether the customer is to hear that his device is ready. */
export function sendsReady({
  notifyReady,
  customerPhone,
}: Pick<WorkOrder, 'notifyReady' | 'customerPhone'>): boolean {
  return notifyReady !== false && Boolean(cleanText(customerPhone))
}
