import type { IsoDay } from '@/core/values/days'
import type { DayWindow } from '@/core/values/periods'

/** Without its first day, a window reaches back to the beginning of the books. */
export type StatementProps = { readonly window: DayWindow & { readonly to: IsoDay } }
