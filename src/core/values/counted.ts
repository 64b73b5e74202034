/** Counted phrases: an Arabic noun agrees with its count. */
import { formatNumber } from './numbers'

/** No form carries the figure. One and two are said by the noun alone. */
export type NounForms = readonly [one: string, two: string, threeToTen: string, otherwise: string]

/** The nouns counted most. For any other, a caller passes its own four forms. */
export const NOUNS = {
  invoice: ['فاتورة واحدة', 'فاتورتين', 'فواتير', 'فاتورة'],
  record: ['سجل واحد', 'سجلين', 'سجلات', 'سجلًا'],
  document: ['مستند واحد', 'مستندين', 'مستندات', 'مستندًا'],
  customer: ['زبون واحد', 'زبونين', 'زبائن', 'زبونًا'],
  client: ['عميل واحد', 'عميلين', 'عملاء', 'عميلًا'],
  supplier: ['مورّد واحد', 'مورّدين', 'مورّدين', 'مورّدًا'],
  product: ['صنف واحد', 'صنفين', 'أصناف', 'صنفًا'],
  entry: ['حركة واحدة', 'حركتين', 'حركات', 'حركة'],
  account: ['حساب واحد', 'حسابين', 'حسابات', 'حسابًا'],
  otherAccount: ['حساب آخر', 'حسابين آخرين', 'حسابات أخرى', 'حسابًا آخر'],
  shop: ['نشاط واحد', 'نشاطين', 'أنشطة', 'نشاطًا'],
  day: ['يوم واحد', 'يومين', 'أيام', 'يومًا'],
  change: ['تغيير واحد', 'تغييرين', 'تغييرات', 'تغييرًا'],
  line: ['سطر واحد', 'سطرين', 'أسطر', 'سطرًا'],
  payment: ['دفعة واحدة', 'دفعتين', 'دفعات', 'دفعة'],
  expense: ['مصروف واحد', 'مصروفين', 'مصروفات', 'مصروفًا'],
  run: ['موعد واحد', 'موعدين', 'مواعيد', 'موعدًا'],
  cardOp: ['عملية واحدة', 'عمليتين', 'عمليات', 'عملية'],
  purchase: ['فاتورة شراء واحدة', 'فاتورتي شراء', 'فواتير شراء', 'فاتورة شراء'],
  order: ['طلب واحد', 'طلبين', 'طلبات', 'طلبًا'],
  batch: ['تاريخ انتهاء واحد', 'تاريخي انتهاء', 'تواريخ انتهاء', 'تاريخ انتهاء'],
  member: ['مشترك واحد', 'مشتركين', 'مشتركين', 'مشتركًا'],
  visit: ['زيارة واحدة', 'زيارتين', 'زيارات', 'زيارة'],
  month: ['شهر واحد', 'شهرين', 'أشهر', 'شهرًا'],
  plan: ['خطة واحدة', 'خطتين', 'خطط', 'خطة'],
  subscription: ['اشتراك واحد', 'اشتراكين', 'اشتراكات', 'اشتراكًا'],
  tenant: ['مستأجر واحد', 'مستأجرين', 'مستأجرين', 'مستأجرًا'],
  piece: ['قطعة واحدة', 'قطعتين', 'قطع', 'قطعة'],
  unit: ['وحدة واحدة', 'وحدتين', 'وحدات', 'وحدة'],
  property: ['عقار واحد', 'عقارين', 'عقارات', 'عقارًا'],
  lease: ['عقد واحد', 'عقدين', 'عقود', 'عقدًا'],
  otherRecord: ['سجل آخر', 'سجلين آخرين', 'سجلات أخرى', 'سجلًا آخر'],
  minute: ['دقيقة واحدة', 'دقيقتين', 'دقائق', 'دقيقة'],
  hour: ['ساعة واحدة', 'ساعتين', 'ساعات', 'ساعة'],
  worker: ['عامل واحد', 'عاملين', 'عمال', 'عاملًا'],
  person: ['شخص واحد', 'شخصين', 'أشخاص', 'شخصًا'],
  bill: ['فاتورة واحدة', 'فاتورتين', 'فواتير', 'فاتورة'],
  goal: ['هدف واحد', 'هدفين', 'أهداف', 'هدفًا'],
} as const satisfies Record<string, NounForms>

export function formatCount(count: number): string {
  return formatNumber(count)
}

/** The phrase in two pieces, for screens that draw the figure in its own face. */
export function countedParts(count: number, forms: NounForms): { figure?: string; noun: string } {
  const [one, two, threeToTen, otherwise] = forms
  const size = Math.abs(count)
  if (size === 1) return { noun: one }
  if (size === 2) return { noun: two }

  const lastTwo = size % 100
  const takesPlural = Number.isInteger(lastTwo) && lastTwo >= 3 && lastTwo <= 10
  return { figure: formatCount(count), noun: takesPlural ? threeToTen : otherwise }
}

export function counted(count: number, forms: NounForms): string {
  const { figure, noun } = countedParts(count, forms)
  return figure ? `${figure} ${noun}` : noun
}

/** As the subject of a sentence, or beside a title, where two read differently: "عاد سجلان". */
export function subjectForms([one, two, ...more]: NounForms): NounForms {
  return [one, two.replace(/ين(?= |$)/g, 'ان'), ...more]
}

export function countedSubject(count: number, forms: NounForms): string {
  return counted(count, subjectForms(forms))
}
