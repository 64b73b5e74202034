/** A group of options as its form hands it over: what is wrong with it, and how it is stored. */

import { cleanName, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, roundHalfUp } from '@/core/values/numbers'
import { amountLimitProblem, quantityLimitProblem } from '@/core/values/typedLimits'
import type { ModifierGroup, ModifierOption } from './menu'
import { type Catalogue, productsById } from './product'

/** Without an id it is a new one. */
export type OptionInput = Omit<ModifierOption, 'id' | 'price'> & {
  readonly id?: RecordId
  readonly price?: MoneyAmount
}

export type GroupInput = {
  readonly name: string
  readonly min: number
  readonly max: number
  /** Those without a label are passed over. */
  readonly options: readonly OptionInput[]
}

const whole = (limit: number) => Math.floor(Number(limit)) || 0

/** The least and the most that may be picked of a group. At most 0 sets no limit. */
export function limitsOf({ min, max }: Pick<ModifierGroup, 'min' | 'max'>): { min: number; max: number } {
  return { min: Math.max(0, whole(min)), max: Math.max(0, whole(max)) }
}

const labelled = ({ options }: Pick<GroupInput, 'options'>) => options.filter(({ label }) => cleanName(label))

export function groupProblem(group: GroupInput, catalog: Catalogue): string | null {
  const options = labelled(group)
  const [min, max] = [whole(group.min), whole(group.max)]
  if (!cleanName(group.name)) return 'اكتب اسم المجموعة (الإضافات، الصوص، المشروب).'
  if (options.length === 0) return 'أضف اختيارًا واحدًا على الأقل.'
  if (min < 0 || max < 0) return 'لا يمكن أن يكون العدد سالبًا.'
  if (max > 0 && min > max) return 'الحد الأدنى أكبر من الحد الأقصى.'
  if (min > options.length) return 'المطلوب أكثر من الاختيارات الموجودة.'
  return options.map((option) => optionProblem(option, catalog)).find(Boolean) ?? null
}

function optionProblem({ label, productId, omit, price, qty = 1 }: OptionInput, catalog: Catalogue) {
  const products = productsById(catalog)
  if (productId && !products.has(productId)) return `«${label}» مربوط بصنف لم يعد موجودًا.`
  if (omit && !products.has(omit)) return `«${label}» مربوط بمكوّن لم يعد موجودًا.`
  if (productId && omit) return `«${label}» إما إضافة وإما «بدون»، لا الاثنان معًا.`
  if (price === undefined || !(price >= 0)) return `لا يمكن أن يكون سعر «${label}» سالبًا.`
  return amountLimitProblem(price, `سعر «${label}»`) ?? quantityLimitProblem(qty, `كمية «${label}»`)
}

/** For a group without a problem. */
export function cleanGroup(group: GroupInput): Pick<ModifierGroup, 'name' | 'min' | 'max' | 'options'> {
  return { name: cleanName(group.name), ...limitsOf(group), options: labelled(group).map(cleanOption) }
}

/** What is left out costs nothing, and has no product that is sold along with the dish. */
function cleanOption({ id, label, price = 0, productId, qty, omit }: OptionInput): ModifierOption {
  const own = { id: id || newId(), label: cleanName(label) }
  if (omit) return { ...own, price: 0, omit }
  const isCounted = productId && isPositive(qty) && qty !== 1
  return withoutAbsent({
    ...own,
    price: isPositive(price) ? roundHalfUp(price) : 0,
    productId: productId || undefined,
    qty: isCounted ? qty : undefined,
  })
}

/** What a form of the group would write back. */
const SAVED = ['name', 'min', 'max', 'options'] as const

export function isGroupChanged(opened: ModifierGroup, stored: ModifierGroup): boolean {
  return SAVED.some((field) => !isEqual(opened[field], stored[field]))
}
