/** How loosely written parts of a request are read. */
import { toLatinDigits } from '@/core/values/typedNumbers'

export type Loose = Readonly<Record<string, unknown>>

export const looseMap = (value: unknown): Loose =>
  typeof value === 'object' && value !== null ? { ...value } : {}

export const looseList = (value: unknown): readonly Loose[] =>
  Array.isArray(value) ? value.map(looseMap) : []

/** Missing, null and empty are the same. */
export const isUnset = (value: unknown) => value === undefined || value === null || value === ''

export const asText = (value: unknown) => (isUnset(value) ? '' : String(value))

export function lineOf(value: unknown, longest: number): string {
  return typeof value === 'string' ? value.replace(/\s+/g, ' ').trim().slice(0, longest) : ''
}

/** "Total Sales" is total_sales. */
export function idOf(value: unknown): string {
  return typeof value === 'string'
    ? value
        .trim()
        .toLowerCase()
        .replace(/[\s-]+/g, '_')
    : ''
}

export const isId = (id: string) => /^[a-z][a-z0-9_]{0,31}$/.test(id)

/** Also of text, in any digits, with or without separators and a percent sign. */
export function numberOf(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null
  if (typeof value !== 'string') return null
  const written = toLatinDigits(value)
    .replace(/[,٬%٪\s]/g, '')
    .replaceAll('٫', '.')
  if (!/^[+-]?(\d+(\.\d*)?|\.\d+)$/.test(written)) return null
  const number = Number(written)
  return Number.isFinite(number) ? number : null
}

const LONGEST_VALUE = 120

/** One value of a filter. */
export function scalarOf(value: unknown): string | null {
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : null
  return lineOf(value, LONGEST_VALUE) || null
}
