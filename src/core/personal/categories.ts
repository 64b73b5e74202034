/** What personal money is spent on and comes from: the categories, and those that a space starts with. */
import type { Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { normalizeArabic } from '@/core/values/arabicText'

export type PfCategoryKind = 'expense' | 'income'

export type PersonalCategory = StoredRecord & {
  readonly name: string
  readonly kind: PfCategoryKind
  readonly icon?: string
  /** Set instead of deleting a category that is in use. */
  readonly archived?: boolean
  /** The mark of the batch that created it. */
  readonly batch?: string
}

export type CategorySeed = { readonly key: string; readonly name: string; readonly kind: PfCategoryKind }

/**
 * The built-in categories, one list for each generation. New ones go into a new list:
 * a space then gets those alone, and a category that its owner deleted never comes back.
 */
const SEED_GENERATIONS: readonly (readonly CategorySeed[])[] = [
  [
    { key: 'food', name: 'أكل وتموين', kind: 'expense' },
    { key: 'fuel', name: 'وقود ومواصلات', kind: 'expense' },
    { key: 'home', name: 'سكن وإيجار', kind: 'expense' },
    { key: 'utilities', name: 'كهرباء وماء', kind: 'expense' },
    { key: 'phone', name: 'هاتف وإنترنت', kind: 'expense' },
    { key: 'health', name: 'صحة ودواء', kind: 'expense' },
    { key: 'school', name: 'تعليم', kind: 'expense' },
    { key: 'clothes', name: 'ملابس', kind: 'expense' },
    { key: 'outings', name: 'خروج وترفيه', kind: 'expense' },
    { key: 'family', name: 'عائلة ومناسبات', kind: 'expense' },
    { key: 'car', name: 'سيارة وصيانة', kind: 'expense' },
    { key: 'other', name: 'أخرى', kind: 'expense' },
    { key: 'salary', name: 'مرتب', kind: 'income' },
    { key: 'work', name: 'عمل إضافي', kind: 'income' },
    { key: 'gift', name: 'هدية', kind: 'income' },
    { key: 'otherIncome', name: 'دخل آخر', kind: 'income' },
  ],
  [
    { key: 'delivery', name: 'مطاعم وتوصيل', kind: 'expense' },
    { key: 'shopping', name: 'تسوق', kind: 'expense' },
    { key: 'electronics', name: 'أجهزة وإلكترونيات', kind: 'expense' },
    { key: 'digital', name: 'اشتراكات رقمية', kind: 'expense' },
    { key: 'bankFees', name: 'رسوم مصرفية', kind: 'expense' },
    { key: 'furniture', name: 'أثاث', kind: 'expense' },
    { key: 'familySupport', name: 'مساعدة الأهل', kind: 'expense' },
    { key: 'charity', name: 'صدقة وزكاة', kind: 'expense' },
    { key: 'care', name: 'عناية شخصية', kind: 'expense' },
    { key: 'travel', name: 'سفر', kind: 'expense' },
    { key: 'freelance', name: 'مشاريع حرة', kind: 'income' },
    { key: 'refunds', name: 'مبالغ مستردة', kind: 'income' },
  ],
]

export const PF_SEED_GENERATION = SEED_GENERATIONS.length

const SEED_PREFIX = 'seed-'

export function seededCategoryId(key: string): RecordId {
  return `${SEED_PREFIX}${key}`
}

/** The key of a built-in category, by its id. */
export function seedKeyOf(id: RecordId): string | undefined {
  return id.startsWith(SEED_PREFIX) ? id.slice(SEED_PREFIX.length) : undefined
}

/** The words of a name as they are compared, without article. */
export function foldedWords(name: string): string[] {
  return normalizeArabic(name)
    .split(' ')
    .map((word) => word.replace(/^و?ال/, ''))
}

function sameNameKey({ kind, name }: Pick<CategorySeed, 'kind' | 'name'>): string {
  return `${kind}:${foldedWords(name).join(' ')}`
}

/** The built-in categories still to add to a space that has had the given generation. */
export function missingSeeds(categories: Rows<PersonalCategory>, generation = 1): CategorySeed[] {
  if (!categories?.length) return SEED_GENERATIONS.flat()

  const ids = new Set(categories.map(({ id }) => id))
  const names = new Set(categories.map(sameNameKey))
  return SEED_GENERATIONS.slice(generation)
    .flat()
    .filter((seed) => !ids.has(seededCategoryId(seed.key)) && !names.has(sameNameKey(seed)))
}

const withoutArticle = (word: string) => word.replace(/^ال/, '')

/** The live category that a typed or spoken name means: by the whole name, its start, or one of its words. */
export function findCategory(
  categories: Rows<PersonalCategory>,
  text: string | undefined,
  kind?: PfCategoryKind,
): PersonalCategory | null {
  const wanted = normalizeArabic(text ?? '')
  if (!wanted) return null

  const live = (categories ?? []).filter(
    (category) => !category.archived && (!kind || category.kind === kind),
  )
  const firstNamed = (matches: (key: string) => boolean) =>
    live.find(({ name }) => matches(normalizeArabic(name)))
  return (
    firstNamed((key) => key === wanted) ??
    firstNamed((key) => key.startsWith(wanted)) ??
    firstNamed((key) => key.split(' ').map(withoutArticle).includes(withoutArticle(wanted))) ??
    null
  )
}
