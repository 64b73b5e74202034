/** What the rows of a report are about: a category, an account or a tag, or the records without one. */
import { accountIcon, categoryIcon, type PfIcon, pfIcon } from '@/core/personal/icons'
import type { PfGrouping } from '@/core/personal/months'
import { byId } from '@/core/records/lists'
import type { PersonalBooks } from '@/store/views/personal'

type Named = Pick<PersonalBooks, 'pfAccounts' | 'pfCategories'>

const WITHOUT = { category: 'بلا تصنيف', account: 'بلا حساب', tag: 'بلا وسم' } as const

export function keyName(key: string, grouping: PfGrouping, { pfAccounts, pfCategories }: Named): string {
  // The empty key stands for records without a category, account or tag. It has to be caught
  // before the lookups, which would call it deleted.
  if (!key) return WITHOUT[grouping]
  if (grouping === 'tag') return `#${key}`
  // Records can outlive their account or category, so a key that finds no row still gets a
  // readable name.
  return grouping === 'account'
    ? (byId(pfAccounts).get(key)?.name ?? 'حساب محذوف')
    : (byId(pfCategories).get(key)?.name ?? 'تصنيف محذوف')
}

/**
 * Tags take the category path as well. A key that finds no row ends with a general icon: the
 * wallet for accounts, the box for the rest.
 */
export function keyIcon(key: string, grouping: PfGrouping, { pfAccounts, pfCategories }: Named): PfIcon {
  if (grouping === 'account') {
    const account = byId(pfAccounts).get(key)
    return account ? accountIcon(account) : pfIcon('wallet')
  }
  const category = byId(pfCategories).get(key)
  return category ? categoryIcon(category) : pfIcon('box')
}
