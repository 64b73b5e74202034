import type { AccountKind } from '@/core/money/chart'

/** The groups of the chart, in the order in which every page lists them. */
export const ACCOUNT_KINDS: readonly { readonly kind: AccountKind; readonly title: string }[] = [
  { kind: 'asset', title: 'الأصول' },
  { kind: 'liability', title: 'الخصوم' },
  { kind: 'equity', title: 'حقوق الملكية' },
  { kind: 'revenue', title: 'الإيرادات' },
  { kind: 'expense', title: 'المصروفات' },
]
