import { digitsOnly, toLatinDigits } from './typedNumbers'

/** One key for a Libyan number however it is written: with 00218, with +218 or with a leading 0. */
export function phoneKey(phone: string | null | undefined): string {
  // A short number that merely begins with 218 keeps those digits.
  return digitsOnly(toLatinDigits(phone ?? ''))
    .replace(/^(00218|218(?=\d{8}))/, '')
    .replace(/^0+/, '')
}
