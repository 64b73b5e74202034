/** What a text field makes of a key press: which return key it shows, and what a number keyboard may enter. */
import type { KeyboardTypeOptions, TextInputProps } from 'react-native'

import type { TypedNumberKind } from '@/core/values/typedNumbers'

export const NUMBER_KEYBOARDS = new Map<KeyboardTypeOptions | undefined, TypedNumberKind>([
  ['decimal-pad', 'decimal'],
  ['numeric', 'decimal'],
  ['number-pad', 'integer'],
  ['phone-pad', 'phone'],
])

export type TypedDecimal = {
  readonly text: string
  /** The point in the text was typed with the comma key. */
  readonly isComma: boolean
}

/** Arabic keyboards have marks of their own for the comma and the point. */
const LATIN_MARK = new Map([
  ['،', ','],
  ['٫', '.'],
])

/**
 * For keyboards with a comma key: a comma that has just been typed becomes a point. Where a real point follows it
 * after exactly three digits, it had separated thousands. Any other second mark is ignored, and all that is pasted
 * stays as it is.
 */
export function typedDecimal({ text: before, isComma }: TypedDecimal, after: string): TypedDecimal {
  let start = 0
  while (start < after.length && before[start] === after[start]) start += 1

  const [head, typed = '', rest] = [after.slice(0, start), after[start], after.slice(start + 1)]
  const mark = LATIN_MARK.get(typed) ?? typed
  const isOnlyDeletion = before.slice(start).endsWith(after.slice(start))
  if (!'.,'.includes(mark) || isOnlyDeletion || !before.slice(start).endsWith(rest)) {
    return { text: after, isComma: isComma && after.includes('.') }
  }
  if (!`${head}${rest}`.includes('.')) return { text: `${head}.${rest}`, isComma: mark === ',' }

  const isPointAfterThousands = mark === '.' && isComma && /\.\d{3}$/.test(head)
  if (!isPointAfterThousands) return { text: `${head}${rest}`, isComma }
  return { text: `${head.replace('.', '')}.${rest}`, isComma: false }
}

/** For figures whose thousands nobody parts. A second mark is no point. */
export const withCommaAsPoint = (text: string): string =>
  /[.٫]/.test(text) ? text : text.replace(/[,،]/, '.')

type FieldKind = { readonly flow: boolean; readonly takesNewLines: boolean; readonly isLast: boolean }

type ReturnKey = Pick<TextInputProps, 'returnKeyType' | 'submitBehavior'> & { readonly walks: boolean }

export function returnKeyOf({ flow, takesNewLines, isLast }: FieldKind): ReturnKey {
  if (!flow) return { returnKeyType: 'search', submitBehavior: 'blurAndSubmit', walks: false }
  if (takesNewLines) return { walks: false }
  return { returnKeyType: isLast ? 'done' : 'next', submitBehavior: 'submit', walks: true }
}
