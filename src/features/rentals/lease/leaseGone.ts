/**
 * The icon and words shown in place of a lease that is gone.
 */
export const LEASE_GONE = {
  icon: 'zoom',
  title: 'عقد الإيجار هذا غير موجود',
  body: 'ربما حُذف من جهاز آخر.',
} as const
