/** What a text field makes of a key press: which return key it shows, and what a number keyboard may enter. */
import type { KeyboardTypeOptions, TextInputProps } from 'react-native'

import type { TypedNumberKind } from '@/core/values/typedNumbers'

export const NUMBER_KEYBOARDS = new Map<KeyboardTypeOptions | undefined, TypedNumberKind>([
  ['decimal-pad', 'decimal'],
  ['numeric', 'decimal'],
  ['number-pad', 'integer'],
  ['phone-pad', 'phone'],
])

/**
 * For keypads that offer a comma and no point: a comma that has just been typed becomes a point. Any
 * other comma, pasted or already there, separates thousands as before.
 */
export function typedCommaAsPoint(before: string, after: string): string {
  let start = 0
  while (start < after.length && before[start] === after[start]) start += 1

  const rest = after.slice(start + 1)
  const isOneNewComma = after[start] === ',' && before.slice(start).endsWith(rest)
  const isOnlyDeletion = before.slice(start).endsWith(after.slice(start))
  return isOneNewComma && !isOnlyDeletion ? `${after.slice(0, start)}.${rest}` : after
}

type FieldKind = { readonly flow: boolean; readonly takesNewLines: boolean; readonly isLast: boolean }

type ReturnKey = Pick<TextInputProps, 'returnKeyType' | 'submitBehavior'> & { readonly walks: boolean }

export function returnKeyOf({ flow, takesNewLines, isLast }: FieldKind): ReturnKey {
  if (!flow) return { returnKeyType: 'search', submitBehavior: 'blurAndSubmit', walks: false }
  if (takesNewLines) return { walks: false }
  return { returnKeyType: isLast ? 'done' : 'next', submitBehavior: 'submit', walks: true }
}
