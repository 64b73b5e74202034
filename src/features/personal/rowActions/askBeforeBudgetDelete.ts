import { confirmDelete } from '@/ui/rows/rowActions'

/** `remove` deletes the budget; the category's name is left out where the category is gone. */
export function askBeforeBudgetDelete(name: string | undefined, remove: () => Promise<unknown>): void {
  confirmDelete(`حذف ميزانية «${name || 'التصنيف'}»؟`, 'يبقى التصنيف وحركاته كما هي.', remove)
}
