/** Which capability each screen asks for. A screen that no gate names is open to everybody. */
import type { Capability, CapabilitySet } from './capabilities'

export type RouteGate = {
  /** Matched as plain text, not by segments: "/product" also gates "/products". */
  readonly prefix: string
  readonly can: Capability
  /** Heads the page that tells a person that the screen is locked. */
  readonly title: string
}

export const ROUTE_GATES: readonly RouteGate[] = [
  { prefix: '/new', can: 'sell', title: 'فاتورة جديدة' },
  { prefix: '/pos', can: 'sell', title: 'نقطة البيع' },
  { prefix: '/settings/pos', can: 'sell', title: 'نقطة البيع' },
  { prefix: '/return', can: 'returnSales', title: 'راجع' },
  { prefix: '/permissions', can: 'manageMembers', title: 'الصلاحيات' },
  { prefix: '/closing', can: 'closeAccounts', title: 'فاتورة نهائية' },
  { prefix: '/collections', can: 'closeAccounts', title: 'التحصيل' },
  { prefix: '/collect', can: 'closeAccounts', title: 'قبض دفعة' },
  { prefix: '/price-lists', can: 'manageCatalogue', title: 'قوائم الأسعار' },
  { prefix: '/routes', can: 'manageSettings', title: 'خطوط التوزيع' },
  { prefix: '/rep-day', can: 'sell', title: 'يوم المندوب' },
  { prefix: '/reps', can: 'seeReports', title: 'المندوبون' },
  { prefix: '/project/new', can: 'sell', title: 'مشروع جديد' },
  { prefix: '/project', can: 'closeAccounts', title: 'مشروع' },
  { prefix: '/projects', can: 'closeAccounts', title: 'المشاريع' },
  { prefix: '/labour', can: 'closeAccounts', title: 'اليومية' },
  { prefix: '/equipment', can: 'closeAccounts', title: 'المعدات' },
  { prefix: '/machine', can: 'closeAccounts', title: 'المعدة' },
  { prefix: '/period-close', can: 'seeReports', title: 'تقرير إغلاق الفترة' },
  { prefix: '/fund', can: 'closeAccounts', title: 'كشف العهدة' },
  { prefix: '/site-issue', can: 'closeAccounts', title: 'إذن صرف مواد' },
  { prefix: '/sites', can: 'siteWork', title: 'مواقعي' },
  { prefix: '/site-diary', can: 'siteWork', title: 'يوميات الموقع' },
  { prefix: '/staff-custody', can: 'manageExpenses', title: 'عهدة الموظفين' },
  { prefix: '/product', can: 'manageCatalogue', title: 'الأصناف والمخزون' },
  { prefix: '/settings/import', can: 'manageSettings', title: 'الاستيراد من ملف' },
  { prefix: '/settings/migrate', can: 'manageSettings', title: 'الانتقال من نظام قديم' },
  { prefix: '/settings/export', can: 'seeReports', title: 'التصدير إلى Excel' },
  { prefix: '/menu', can: 'manageCatalogue', title: 'المنيو' },
  { prefix: '/rentals', can: 'closeAccounts', title: 'العقارات' },
  { prefix: '/property', can: 'closeAccounts', title: 'العقار' },
  { prefix: '/lease', can: 'closeAccounts', title: 'عقد الإيجار' },
  { prefix: '/kitchen', can: 'sell', title: 'المطبخ' },
  { prefix: '/delivery', can: 'sell', title: 'التوصيل' },
  { prefix: '/subscriptions', can: 'sell', title: 'الاشتراكات' },
  { prefix: '/subscriptions/plans', can: 'manageCatalogue', title: 'خطط الاشتراك' },
  { prefix: '/checkin', can: 'sell', title: 'تسجيل الحضور' },
  { prefix: '/devices', can: 'closeAccounts', title: 'الأجهزة' },
  { prefix: '/repairs', can: 'sell', title: 'الصيانة' },
  { prefix: '/repair', can: 'sell', title: 'تذكرة صيانة' },
  { prefix: '/style', can: 'manageCatalogue', title: 'المقاسات والألوان' },
  { prefix: '/variants', can: 'manageCatalogue', title: 'المقاسات والألوان' },
  { prefix: '/size-run', can: 'manageCatalogue', title: 'استلام بالمقاسات' },
  { prefix: '/labels', can: 'manageCatalogue', title: 'ملصقات الباركود' },
  { prefix: '/promotions', can: 'manageCatalogue', title: 'التخفيضات' },
  { prefix: '/expenses', can: 'recordExpenses', title: 'المصروفات' },
  { prefix: '/expenses/schedule', can: 'manageExpenses', title: 'المصروفات الدورية' },
  { prefix: '/expenses/categories', can: 'manageExpenses', title: 'أنواع المصروفات' },
  { prefix: '/staff', can: 'manageExpenses', title: 'الموظفون' },
  { prefix: '/employee', can: 'manageExpenses', title: 'الموظف' },
  { prefix: '/attendance', can: 'manageExpenses', title: 'الحضور والدوام' },
  { prefix: '/attendance/schedules', can: 'manageExpenses', title: 'جداول الدوام' },
  { prefix: '/attendance/settings', can: 'manageExpenses', title: 'إعدادات الحضور' },
  { prefix: '/attendance/devices', can: 'manageExpenses', title: 'أجهزة البصمة' },
  { prefix: '/suppliers', can: 'manageExpenses', title: 'المورّدون' },
  { prefix: '/supplier', can: 'manageExpenses', title: 'المورّد' },
  { prefix: '/subclaim', can: 'manageExpenses', title: 'مستخلص مقاول فرعي' },
  { prefix: '/reports', can: 'seeReports', title: 'التقارير' },
  { prefix: '/channels', can: 'seeReports', title: 'المبيعات حسب نوع الطلب' },
  { prefix: '/accounting', can: 'seeReports', title: 'الحسابات' },
  { prefix: '/adjust', can: 'seeReports', title: 'قيود التسوية' },
  { prefix: '/settings/accounts', can: 'seeReports', title: 'دليل الحسابات' },
  { prefix: '/transfer', can: 'seeReports', title: 'تحويل بين الحسابات' },
  { prefix: '/settle', can: 'seeReports', title: 'مستحقات البطاقات' },
  { prefix: '/ledger', can: 'seeReports', title: 'دفتر الأستاذ' },
  { prefix: '/activity', can: 'seeActivity', title: 'سجل النشاط' },
  { prefix: '/trash', can: 'closeAccounts', title: 'سلة المحذوفات' },
  { prefix: '/delete-many', can: 'closeAccounts', title: 'حذف عدة مستندات' },
  { prefix: '/purchases', can: 'seeReports', title: 'فواتير الشراء' },
  { prefix: '/purchase', can: 'manageCatalogue', title: 'فاتورة شراء' },
  { prefix: '/stocktake', can: 'manageCatalogue', title: 'الجرد' },
  { prefix: '/expiry', can: 'manageCatalogue', title: 'قارب على الانتهاء' },
  { prefix: '/purchase-return', can: 'manageCatalogue', title: 'راجع للمورّد' },
  { prefix: '/settings/shop', can: 'manageSettings', title: 'بيانات المحل' },
  { prefix: '/settings/numbering', can: 'manageSettings', title: 'العملة والترقيم' },
  { prefix: '/settings/payment', can: 'manageSettings', title: 'طرق الدفع' },
  { prefix: '/settings/documents', can: 'manageSettings', title: 'تصميم المستندات' },
  { prefix: '/settings/sale-tags', can: 'manageSettings', title: 'الوسوم' },
  { prefix: '/settings/opening', can: 'manageSettings', title: 'بداية الدفاتر وإقفالها' },
  { prefix: '/settings/backup', can: 'manageSettings', title: 'النسخة الاحتياطية' },
  { prefix: '/settings/data', can: 'wipeLedger', title: 'الاستعادة والحذف' },
  { prefix: '/settings/delete-business', can: 'wipeLedger', title: 'حذف النشاط' },
  { prefix: '/settings/stamps', can: 'manageSettings', title: 'الختم والتوقيع' },
  { prefix: '/settings/stamp', can: 'manageSettings', title: 'الختم والتوقيع' },
  { prefix: '/settings/whatsapp', can: 'manageSettings', title: 'رسائل واتساب' },
  { prefix: '/settings/kitchen', can: 'manageSettings', title: 'المطبخ والطباعة' },
  { prefix: '/settings/delivery', can: 'manageSettings', title: 'التوصيل والتطبيقات' },
]

/** The gate that stops this person at a path (given without its query). The longest matching prefix decides. */
export function gateFor(path: string, capabilities: CapabilitySet): RouteGate | undefined {
  let closest: RouteGate | undefined
  for (const gate of ROUTE_GATES) {
    if (gate.prefix.length > (closest?.prefix.length ?? 0) && path.startsWith(gate.prefix)) closest = gate
  }
  return closest && !capabilities[closest.can] ? closest : undefined
}
