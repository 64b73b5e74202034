/** What stands around the figures of a report, on screen and in its files. */
import { MAX_VIEW_ROWS } from '@/core/reports/reportKinds'

export const REPORT = {
  open: 'افتح الصفحة',
  pdf: 'PDF',
  excel: 'Excel',
  failed: 'تعذّر تصدير التقرير، حاول مجددًا.',
  noRows: 'لا توجد بيانات',
  showAll: (rows: number) => `عرض الكل (${rows})`,
  showLess: 'عرض أقل',
  truncated: `هذه أول ${MAX_VIEW_ROWS} سطر، وملف PDF أو Excel فيه الكل.`,
  showTable: 'عرض الجدول',
  showBars: 'عرض الرسم',
} as const
