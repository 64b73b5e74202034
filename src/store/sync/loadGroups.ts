/** The sixty-odd things that a first load waits for, gathered into the few that a user knows by name. */
import { COLLECTION_ROWS, type LoadGroupName } from '@/core/books'
import { groupBy } from '@/core/records/lists'

export type LoadGroup = { readonly label: string; readonly done: boolean }

const LABELS: { readonly [Group in 'settings' | LoadGroupName | 'rest']: string } = {
  settings: 'الإعدادات',
  customers: 'الزبائن',
  catalogue: 'الأصناف',
  sales: 'الفواتير والمدفوعات',
  purchases: 'الموردون والمشتريات',
  expenses: 'المصروفات',
  rest: 'بقية الدفتر',
}

/** What is waited for beside the collections. */
const SETTINGS: readonly string[] = ['settings', 'config', 'counters']

/** A group of which nothing is waited for is left out. */
export function loadGroups(waited: readonly string[], arrived: readonly string[]): LoadGroup[] {
  const arrivedNames = new Set(arrived)
  const waitedByGroup = groupBy(waited, groupOf)
  return Object.entries(LABELS).flatMap(([group, label]) => {
    const names = waitedByGroup.get(group)
    return names ? [{ label, done: names.every((name) => arrivedNames.has(name)) }] : []
  })
}

function groupOf(name: string): string {
  return SETTINGS.includes(name) ? 'settings' : (COLLECTION_ROWS.get(name)?.load ?? 'rest')
}
