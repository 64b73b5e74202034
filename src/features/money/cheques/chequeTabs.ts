/** Which cheques each tab of the register lists, and in what order. */
import { byDueDate, type Cheque, type ChequeStatus, isOpenCheque } from '@/core/money/cheques'

export const CHEQUE_TABS = [
  { value: 'pending', label: 'معلّقة' },
  { value: 'cleared', label: 'صُرفت' },
  { value: 'closed', label: 'مرتجعة' },
  { value: 'all', label: 'الكل' },
] as const

export type ChequeTab = (typeof CHEQUE_TABS)[number]['value']

const TAB_OF: Record<ChequeStatus, ChequeTab> = {
  pending: 'pending',
  cleared: 'cleared',
  bounced: 'closed',
  cancelled: 'closed',
}

/** The pending ones lead, the nearest due first. Those that have ended follow, the latest first. */
export function chequesOnTab(cheques: readonly Cheque[], tab: ChequeTab): Cheque[] {
  const listed = cheques.filter(({ status }) => tab === 'all' || TAB_OF[status] === tab).sort(byDueDate)
  return [...listed.filter(isOpenCheque), ...listed.filter((cheque) => !isOpenCheque(cheque)).reverse()]
}
