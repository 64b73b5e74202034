/** The notices that can be switched on and off, in the words of the settings page. */
import type { NoticeSwitch } from '@/core/settings/notifications'

export type NoticeRow = { readonly key: NoticeSwitch; readonly label: string; readonly hint: string }

// biome-ignore format: a table reads better in rows
export const PERSONAL_REMINDER_ROWS: readonly NoticeRow[] = [
  { key: 'bills', label: 'تذكير بالفواتير المتكررة', hint: 'قبل موعد كل فاتورة متكررة بالأيام التي حدّدتها لها، ويوم تتأخر.' },
  { key: 'backup', label: 'خذ نسخة احتياطية', hint: 'حين تبتعد بياناتك كثيرًا عن آخر نسخة صدّرتها.' },
]

/** What the phone works out for itself from the books. */
// biome-ignore format: a table reads better in rows
export const REMINDER_ROWS: readonly NoticeRow[] = [
  { key: 'collect', label: 'ما لك عند الزبائن', hint: 'إشعار واحد كل صباح بالمبلغ واسم الزبون.' },
  { key: 'overdue', label: 'فواتير تأخرت', hint: 'حين تتجاوز فاتورة آجلة موعد استحقاقها.' },
  { key: 'lowStock', label: 'أصناف قاربت على النفاد', hint: 'للأصناف التي تتابع كمياتها فقط.' },
  { key: 'quoteExpiry', label: 'عرض سعر ينتهي', hint: 'قبل يومين من انتهاء صلاحية العرض.' },
  { key: 'railLate', label: 'تأخّر استلام مستحقات البطاقات', hint: 'إذا مضت أيام على بيع بالبطاقة دون استلام مبلغه.' },
  { key: 'expiry', label: 'أصناف تنتهي صلاحيتها', hint: 'قبل تاريخ الانتهاء بـ 30 يومًا، أو بالمدة التي اخترتها في «قارب على الانتهاء».' },
  { key: 'backup', label: 'خذ نسخة احتياطية', hint: 'حين يبتعد دفترك كثيرًا عن آخر نسخة صدّرتها.' },
  { key: 'dailySummary', label: 'ملخص آخر اليوم', hint: 'ما بعته وحصّلته وصرفته، مساءً.' },
]

/** What the service pushes. */
// biome-ignore format: a table reads better in rows
export const TEAM_NOTICE_ROWS: readonly NoticeRow[] = [
  { key: 'teamSale', label: 'فاتورة جديدة', hint: 'حين يسجّل أحد زملائك بيعًا.' },
  { key: 'teamPayment', label: 'دفعة جديدة', hint: 'حين يحصّل أحدهم مبلغًا من زبون.' },
  { key: 'teamExpense', label: 'مصروف جديد', hint: 'حين يسجّل أحدهم مصروفًا.' },
  { key: 'teamJoin', label: 'انضمام عضو', hint: 'حين ينضم شخص إلى الفريق برمز دعوة.' },
  { key: 'quoteAccepted', label: 'قبول عرض سعر', hint: 'حين يوافق زبون على عرض من رابطه.' },
  { key: 'recurring', label: 'فاتورة دورية', hint: 'حين تحين فاتورة دورية لأحد الزبائن.' },
  { key: 'control', label: 'تنبيهات الرقابة', hint: 'إلغاء بيع، حذف فاتورة أو دفعة، ردّ مال، سعر معدّل أو خصم، وعجز أو زيادة في الدرج.' },
  { key: 'deviceDown', label: 'جهاز البصمة متوقف', hint: 'حين يتوقف جهاز بصمة عن الاتصال بسابرل لمدة طويلة.' },
]
