/** A recurring invoice as its form holds it, and what is saved of it. */

import { qtyOfPacks } from '@/core/catalogue/packs'
import {
  type RecurringInput,
  type RecurringInvoice,
  type RecurringLine,
  runAfterChange,
} from '@/core/sales/recurring'
import {
  type DayChoice,
  firstRunChoices,
  isWeekly,
  MAX_DAY_OF_MONTH,
  type RhythmKey,
  rhythmFields,
  rhythmOf,
  runChoice,
} from '@/core/sales/rhythm'
import { compareText } from '@/core/values/arabicText'
import { dayParts, type IsoDay } from '@/core/values/days'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { blankLine, type EditLine, qtyText } from '@/features/sales/editor/editLine'
import { rateText } from '@/features/sales/editor/invoiceForm'

export type ScheduleForm = {
  readonly rhythm: RhythmKey
  readonly day: number
  /** Of a yearly rhythm; January is 1. */
  readonly month: number
  /** Absent until the user chooses one. */
  readonly firstRun?: IsoDay
  readonly lines: readonly EditLine[]
  readonly taxText: string
  readonly note: string
}

export function openSchedule(
  existing: RecurringInvoice | undefined,
  decimals: number,
  today: IsoDay,
  defaultTaxRate?: number,
): ScheduleForm {
  const lines = (existing?.lines ?? []).map((line) => {
    const price = toDecimalString(line.unitPrice, decimals)
    return {
      ...blankLine(),
      productId: line.productId,
      name: line.name,
      qty: qtyText(line.qty),
      price,
      exactPrice: line.unitPrice,
      auto: line.priceTouched ? undefined : price,
      cost: line.costAtSale ?? 0,
    }
  })
  return {
    rhythm: existing ? rhythmOf(existing) : 'm1',
    day: existing?.dayOfMonth ?? 1,
    month: existing?.month ?? dayParts(today).month,
    lines: lines.length > 0 ? lines : [blankLine()],
    taxText: rateText(existing ? existing.taxRate : defaultTaxRate),
    note: existing?.note ?? '',
  }
}

/** The days on which the first invoice may fall, and the one that is meant as things stand. */
export function firstRunOf(
  { rhythm, day, month, firstRun }: ScheduleForm,
  existing: RecurringInvoice | undefined,
  today: IsoDay,
): { readonly choices: readonly DayChoice[]; readonly chosen?: IsoDay } {
  const choices = firstRunChoices(rhythm, day, today)
  const changed = { ...rhythmFields(rhythm), dayOfMonth: day, month }
  const standing = existing && runAfterChange(existing, changed, today)
  const isOffered = (wanted: IsoDay | undefined) => choices.some(({ iso }) => iso === wanted)
  // What is billed already may reach beyond the days that are offered, and a run that stays may lie before them.
  if (standing && standing >= today && choices.length > 0 && !isOffered(standing)) {
    choices.push(runChoice(rhythm, standing))
    choices.sort((a, b) => compareText(a.iso, b.iso))
  }
  return { choices, chosen: [firstRun, standing].find(isOffered) ?? choices[0]?.iso }
}

const ONE = { per: 1 }

/** In the product's unit: a line has a pack only where that was another unit when it was typed. */
export function scheduleLines(lines: readonly EditLine[], decimals: number): RecurringLine[] {
  return lines
    .filter((line) => !isBlankLine(line))
    .map(({ productId, name, qty, price, exactPrice, auto, cost, pack: { per } = ONE }) => ({
      productId,
      name: name.trim(),
      qty: qtyOfPacks(parseQty(qty), { per }),
      unitPrice: parseFilled(price, decimals, exactPrice) / per,
      // An emptied field asks for the price of the day again.
      priceTouched: productId && price.trim() && price !== auto ? true : undefined,
      costAtSale: cost / per,
    }))
}

/** A schedule whose rhythm was left alone keeps its next run, so none is named for it. */
export function scheduleInput(
  form: ScheduleForm,
  existing: RecurringInvoice | undefined,
  decimals: number,
  today: IsoDay,
): Omit<RecurringInput, 'customerName'> {
  const { rhythm, day, month, firstRun, lines, taxText, note } = form
  const isMoved =
    !existing ||
    rhythmOf(existing) !== rhythm ||
    firstRun !== undefined ||
    (!isWeekly(rhythm) && day !== existing.dayOfMonth)
  const nextRunOn = isMoved ? firstRunOf(form, existing, today).chosen : undefined
  const weeklyDay = nextRunOn
    ? Math.min(dayParts(nextRunOn).day, MAX_DAY_OF_MONTH)
    : (existing?.dayOfMonth ?? 1)
  return {
    ...rhythmFields(rhythm),
    dayOfMonth: isWeekly(rhythm) ? weeklyDay : day,
    ...(rhythm === 'y1' && { month }),
    ...(nextRunOn && { nextRunOn }),
    lines: scheduleLines(lines, decimals),
    taxRate: parseQty(taxText),
    note,
  }
}
