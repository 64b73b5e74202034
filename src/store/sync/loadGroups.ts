/** The sixty-odd things that a first load waits for, gathered into the few that a user knows by name. */

export type LoadGroup = { readonly label: string; readonly done: boolean }

export const LOAD_GROUPS: readonly { readonly label: string; readonly names: readonly string[] }[] = [
  { label: 'الإعدادات', names: ['settings', 'config', 'counters'] },
  { label: 'الزبائن', names: ['customers'] },
  { label: 'الأصناف', names: ['catalog', 'categories', 'stockMoves'] },
  { label: 'الفواتير والمدفوعات', names: ['invoices', 'payments', 'entries', 'voids', 'closings'] },
  { label: 'الموردون والمشتريات', names: ['suppliers', 'purchases'] },
  { label: 'المصروفات', names: ['expenses', 'expenseSchedules'] },
]

const GROUPED_NAMES: ReadonlySet<string> = new Set(LOAD_GROUPS.flatMap(({ names }) => names))

/** A group of which nothing is waited for is left out. */
export function loadGroups(waited: readonly string[], arrived: readonly string[]): LoadGroup[] {
  const waitedNames = new Set(waited)
  const arrivedNames = new Set(arrived)
  const rest = { label: 'بقية الدفتر', names: waited.filter((name) => !GROUPED_NAMES.has(name)) }
  return [...LOAD_GROUPS, rest].flatMap(({ label, names }) => {
    const due = names.filter((name) => waitedNames.has(name))
    return due.length > 0 ? [{ label, done: due.every((name) => arrivedNames.has(name)) }] : []
  })
}
