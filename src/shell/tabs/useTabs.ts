import { TAB_ICONS } from '@/ui/assets/tabIcons'

const HOME = { path: '/home', label: 'الرئيسية', icon: TAB_ICONS.wallet } as const
const MOVEMENTS = { path: '/invoices', label: 'الحركات', icon: TAB_ICONS['document-text'] } as const
const ACCOUNT = { path: '/account', label: 'حسابي', icon: TAB_ICONS['user-circle'] } as const

const TABS = [HOME, MOVEMENTS, ACCOUNT]

export type TabPage = (typeof TABS)[number]

/** The tabs of the dock, in their order. A hook, because their names and number follow the business. */
export function useTabs(): readonly TabPage[] {
  return TABS
}
