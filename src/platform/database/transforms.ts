/** Tells what an `increment(1)` and its kin stand for. Each client hides that in a class of its own. */
import type { FieldValue } from './types'

type Transform = { readonly name: string; readonly operands: readonly unknown[] }

const transforms = new WeakMap<FieldValue, Transform>()

/** The same maker, whose results `transformOf` knows. */
export function recognisable<Operands extends unknown[]>(
  name: string,
  make: (...operands: Operands) => FieldValue,
): (...operands: Operands) => FieldValue {
  return (...operands) => {
    const value = make(...operands)
    transforms.set(value, { name, operands })
    return value
  }
}

/** Nothing for an ordinary value. */
export function transformOf(value: unknown): Transform | undefined {
  return typeof value === 'object' && value !== null ? transforms.get(value) : undefined
}
