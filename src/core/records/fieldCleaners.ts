/**
 * How typed fields are cleaned before they are stored, and how an edit meets the stored record.
 * A cleaner gives nothing where nothing is left, so that the builder leaves the field out.
 */

import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, isPositive, roundHalfUp } from '@/core/values/numbers'
import { phoneKey } from '@/core/values/phoneKey'
import { cleanTypedNumber, toLatinDigits } from '@/core/values/typedNumbers'
import { cleanText } from './record'

type Typed<Value> = Value | null | undefined

/** For tax numbers, register numbers, codes and barcodes. */
export function cleanReference(text: Typed<string>): string | undefined {
  return cleanText(toLatinDigits(text ?? ''))
}

export function cleanPhone(text: Typed<string>): string | undefined {
  const phone = toLatinDigits(text ?? '')
    .replace(/[^\d+\-\s]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  return /\d/.test(phone) ? phone : undefined
}

export function cleanEmail(text: Typed<string>): string | undefined {
  return cleanText(text)?.toLowerCase()
}

/** For labels that are typed again and compared: single spaces between the words. */
export function cleanLabel(text: Typed<string>): string | undefined {
  return cleanText(text?.replace(/\s+/g, ' '))
}

/** Rounded first, so 28.4 passes a bound of 28. */
export function cleanWhole(value: Typed<number>, min: number, max: number): number | undefined {
  if (!isFiniteNumber(value)) return undefined
  const whole = roundHalfUp(value)
  return whole >= min && whole <= max ? whole : undefined
}

/** The whole number that a form's text field holds, before any bound is asked of it. */
export function cleanWholeText(text: string): number | undefined {
  const typed = cleanText(toLatinDigits(text))
  const value = Number(typed)
  return typed && isFiniteNumber(value) ? roundHalfUp(value) : undefined
}

/** For a figure that says nothing at 0. */
export function cleanPositive(value: Typed<number>): number | undefined {
  return isPositive(value) ? value : undefined
}

/** A limit of 0 is a limit too. */
export function cleanLimit(value: Typed<number>): MoneyAmount | undefined {
  return isFiniteNumber(value) && value >= 0 ? roundHalfUp(value) : undefined
}

export function isEmail(text: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim())
}

/** Nothing is wrong with a field that was left blank. */
export function emailProblem(text: string): string | undefined {
  return text.trim() === '' || isEmail(text) ? undefined : 'البريد الإلكتروني غير صحيح.'
}

/** A Libyan number has more. */
export const SHORTEST_PHONE = 7
/** No country has longer ones. */
const LONGEST_PHONE = 15

export const BAD_PHONE = 'رقم الهاتف غير صحيح. اكتبه هكذا: 0912345678.'

/** Of two numbers in one field, only their digits are left, and they would be dialled as one. */
export function phoneProblem(text = ''): string | undefined {
  return phoneKey(text).length > LONGEST_PHONE ? BAD_PHONE : undefined
}

/** The phone number that a text is, as a phone field would hold it. Nothing where it may be a name. */
export function typedPhone(text: string): string | undefined {
  const { length } = phoneKey(text)
  const isPhone = !/\p{L}/u.test(text) && length >= SHORTEST_PHONE && length <= LONGEST_PHONE
  return isPhone ? cleanTypedNumber(text, 'phone') : undefined
}

/** One cleaner for each field that a form may edit. */
export type Cleaners<Fields> = {
  readonly [Field in keyof Fields]-?: (typed: Fields[Field] | undefined) => Fields[Field] | undefined
}

/**
 * The cleaned values of the fields that the input names, to be laid over the stored record.
 * A field that is named without a value stays in the result, and so clears the stored one.
 */
export function editedFields<Fields extends object>(
  cleaners: Cleaners<Fields>,
  input: NoInfer<Partial<Fields>>,
): Partial<Fields> {
  const edited: Partial<Fields> = {}
  for (const field of Object.keys(cleaners) as (keyof Fields)[]) {
    if (field in input) edited[field] = cleaners[field](input[field])
  }
  return edited
}

/** A switch is stored only while it is on. */
export function cleanFlag(value: Typed<boolean>): true | undefined {
  return value ? true : undefined
}
