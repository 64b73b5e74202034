/** Whom or what a report is about, from the id or the name with which it was asked for. */
import type { Product } from '@/core/catalogue/product'
import { type Person, resolvePerson } from '@/core/parties/resolvePerson'
import { type Lookup, MOST_NEAR_NAMES } from '@/core/records/lookup'
import { resolveProduct } from '@/core/sales/resolveProduct'
import { arabicIncludes, normalizeArabic } from '@/core/values/arabicText'
import type { Refusal, ReportKit } from './kit'

type Targeted = Pick<ReportKit, 'target' | 'ledger' | 'ctx'>

/** Nothing when the report is about everybody. */
export function findParty(
  { target, ledger, ctx }: Targeted,
  side: Person['kind'],
): Person | Refusal | undefined {
  if (!target) return undefined
  const named = resolvePerson(ledger, side, { id: target })
  return settled(
    named.status === 'found' ? named : resolvePerson(ledger, side, { name: target }, ctx.notebook),
  )
}

export function findProduct({ target, ledger }: Targeted): Product | Refusal | undefined {
  if (!target) return undefined
  const named = resolveProduct(ledger.catalog, { id: target })
  return settled(named.status === 'found' ? named : resolveProduct(ledger.catalog, { name: target }))
}

function settled<Row extends { readonly name: string }>(answer: Lookup<Row>): Row | Refusal {
  if (answer.status === 'found') return answer.item
  const [error, rows] =
    answer.status === 'ambiguous' ? ['ambiguous', answer.candidates] : ['not_found', answer.nearest]
  return { error, candidates: rows.map(({ name }) => name) }
}

/** The names that share a word with the text. */
export function nearestNames(names: readonly string[], text: string, most = MOST_NEAR_NAMES): string[] {
  const words = normalizeArabic(text)
    .split(/\s+/)
    .filter((word) => word.length >= 2)
  return names.filter((name) => words.some((word) => arabicIncludes(name, word))).slice(0, most)
}
