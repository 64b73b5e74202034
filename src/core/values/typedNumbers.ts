/** Numbers as people type them: in Latin or Eastern digits, grouped with commas or spaces. */

export type TypedNumberKind = 'decimal' | 'integer' | 'phone'

const EASTERN_DIGIT = /[\u0660-\u0669\u06F0-\u06F9]/g

/** Replaces Arabic-Indic and Persian digits by Latin ones. */
export function toLatinDigits(text: string): string {
  // Both rows of digits begin at a multiple of 16, so the low four bits are the value.
  return text.replace(EASTERN_DIGIT, (digit) => String(digit.charCodeAt(0) & 0xf))
}

/** Keeps 0 to 9 alone. Eastern digits are dropped too: fold them first where they count. */
export function digitsOnly(text: string): string {
  return text.replace(/\D/g, '')
}

/** A reader types like a keyboard, and only its long codes tell it from a person. */
export function looksLikeBarcode(text: string): boolean {
  return /^\d{6,}$/.test(toLatinDigits(text).trim())
}

/** Goods have their barcode printed with gaps, which no reader sends. In one with letters, a space may be a part of it. */
export function withoutGaps(barcode: string): string {
  return /^[\p{Nd}\s]+$/u.test(barcode) ? barcode.replace(/\s+(?=\p{Nd})/gu, '') : barcode
}

/** Reads a typed number without rounding it; 0 when it is none. A comma groups, it is never a point. */
export function parseQty(input: string | number | null | undefined): number {
  const value =
    typeof input === 'number'
      ? input
      : Number(
          toLatinDigits(String(input ?? ''))
            .replace(/[،,\s]/g, '')
            .replaceAll('٫', '.'),
        )
  return Number.isFinite(value) && value !== 0 ? value : 0
}

/** Whether a number was typed, and is 0. An empty field says nothing. */
export function isTypedZero(text: string): boolean {
  return /\d/.test(toLatinDigits(text)) && parseQty(text) === 0
}

/**
 * Its comma can't part thousands: it follows a 0, more than three digits or thousands with points, or not three digits
 * follow it.
 */
const COMMA_BEFORE_DECIMALS = /^\D*(?![1-9]\d{0,2},\d{3}\D*$)(\d+|\d{1,3}(\.\d{3})+),\d+\D*$/
/** The points of "د.ل" are no decimal points. */
const LETTERS_AND_SPACES = /\p{L}\.?|\s/gu

/** A figure from another program or a message: with a point before its decimals, and no mark between its thousands. */
export function withDecimalPoint(text: string): string {
  const figure = toLatinDigits(text).replace(LETTERS_AND_SPACES, '').replaceAll('،', ',')
  const pointed = COMMA_BEFORE_DECIMALS.test(figure) ? figure.replaceAll('.', '').replace(',', '.') : figure
  return pointed.replace(/[,٬]/g, '').replaceAll('٫', '.')
}

/** What a number field keeps of its text after each keystroke. */
export function cleanTypedNumber(text: string, kind: TypedNumberKind, signed = false): string {
  const typed = toLatinDigits(text).replaceAll('٫', '.').replace(/[−–]/g, '-')
  if (kind === 'integer') return digitsOnly(typed)
  // Of a copied number, invisible direction marks may stand before the sign.
  const [before = ''] = typed.split(/\d/, 1)
  if (kind === 'phone') return (before.includes('+') ? '+' : '') + digitsOnly(typed)

  const sign = signed && before.includes('-') ? '-' : ''
  const [whole, ...fraction] = typed.replace(/[^\d.]/g, '').split('.')
  return sign + whole + (fraction.length > 0 ? `.${fraction.join('')}` : '')
}
