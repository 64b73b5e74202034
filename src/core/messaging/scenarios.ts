/**
 * What the web service sends to customers by itself. The app stores the switches in the `notify` record of the
 * business's settings, where the service reads them. Only that of an order on its way is the app's own to heed.
 */
import type { NotifySettings, NotifySwitch } from '@/core/settings/notifications'
import { hasModule, type ModuleId, type ModuleSettings } from '@/core/trade/modules'

export type WaScenario = {
  readonly key: Extract<NotifySwitch, `wa${string}`>
  /** The service's name for its message, which its log carries. */
  readonly template: string
  readonly label: string
  readonly hint: string
  /** Offered only where this module is on. */
  readonly module?: ModuleId
}

// biome-ignore format: one scenario to a row
export const WA_SCENARIOS: readonly WaScenario[] = [
  { key: 'waInvoiceSent', template: 'invoiceSent', label: 'فاتورة بيع', hint: 'عند كل بيع لزبون عنده رقم: الفاتورة PDF ورابطها.' },
  { key: 'waReceiptSent', template: 'receiptSent', label: 'إيصال دفعة', hint: 'عند تسجيل كل دفعة: الإيصال PDF.' },
  { key: 'waThankYou', template: 'thankYou', label: 'شكرًا بعد السداد', hint: 'حين تُسدَّد فاتورة بالكامل.' },
  { key: 'waDueReminder', template: 'dueReminder', label: 'تذكير بالاستحقاق', hint: 'قبل موعد الدفع وفي يومه، ثم كل فترة ما دامت غير مسددة.' },
  { key: 'waQuoteSent', template: 'quoteSent', label: 'عرض سعر', hint: 'عند كل عرض سعر: العرض PDF ورابط الموافقة.' },
  { key: 'waReturnSent', template: 'returnSent', label: 'راجع', hint: 'عند تسجيل راجع: المستند PDF.' },
  { key: 'waStatementMonthly', template: 'statementMonthly', label: 'كشف الحساب الشهري', hint: 'أول كل شهر لمن عليه رصيد: كشف الحساب PDF.' },
  { key: 'waOrderOut', template: 'orderOut', label: 'خروج طلب التوصيل', hint: 'عند خروج طلب التوصيل مع السائق: رقم الطلب والمبلغ المطلوب عند الاستلام.', module: 'delivery' },
  { key: 'waMembershipRenewal', template: 'membershipRenewal', label: 'تذكير بتجديد الاشتراك', hint: 'قبل انتهاء اشتراك المشترك بثلاثة أيام، وفي آخر يوم منه.', module: 'memberships' },
]

export function waScenariosFor(settings: ModuleSettings): readonly WaScenario[] {
  return WA_SCENARIOS.filter(({ module }) => !module || hasModule(settings, module))
}

/** Whether the business has chosen that this message goes out without a tap. */
export function goesByItself(key: WaScenario['key'], notify: NotifySettings | undefined): boolean {
  return notify?.waAutoOn === true && notify[key] !== false
}
