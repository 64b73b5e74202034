import { useInPersonalSpace } from '@/store/views/personal'
import { useWords } from '@/store/views/settings'
import { TAB_ICONS } from '@/ui/assets/tabIcons'

const HOME = { path: '/home', label: 'الرئيسية', icon: TAB_ICONS.wallet } as const
const MOVEMENTS = { path: '/invoices', label: 'الحركات', icon: TAB_ICONS['document-text'] } as const
const CUSTOMERS = { path: '/customers', icon: TAB_ICONS['users-group-rounded'] } as const
const ACCOUNT = { path: '/account', label: 'حسابي', icon: TAB_ICONS['user-circle'] } as const

export type TabPage = {
  readonly path: (typeof HOME | typeof MOVEMENTS | typeof CUSTOMERS | typeof ACCOUNT)['path']
  readonly label: string
  readonly icon: (typeof TAB_ICONS)[keyof typeof TAB_ICONS]
}

/** The tabs of the dock, in their order. Where a business has its customers, the personal space has its accounts. */
export function useTabs(): readonly TabPage[] {
  const { customers } = useWords()
  const label = useInPersonalSpace() ? 'الحسابات' : customers
  return [HOME, MOVEMENTS, { ...CUSTOMERS, label }, ACCOUNT]
}
