/** The invoices that the sign-in screen shows: five kinds of business, and what became of each invoice. */
import { type MoneyAmount, SCALE } from '@/core/values/money'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

/**
 * The total is for the whole line, not for one piece: qty is only shown and never multiplied.
 */
type SampleLine = { readonly name: string; readonly qty: number; readonly total: MoneyAmount }

export type ReelSample = {
  readonly initial: string
  readonly business: string
  readonly trade: string
  /**
   * A string, to keep its leading zeros. Roll also uses it as the key of the incoming value, so
   * neighbouring samples must differ in it.
   */
  readonly number: string
  readonly customer: string
  /**
   * Exactly three, as the paper has three rows and sampleTotal adds three.
   */
  readonly lines: readonly [SampleLine, SampleLine, SampleLine]
  readonly chip: {
    /**
     * WhatsApp's mark is no FlatIcon, so SampleChip draws it apart.
     */
    readonly icon: FlatIconName | 'whatsapp'
    readonly label: string
    /**
     * An amount is shown with the currency, a string just as written.
     */
    readonly main: MoneyAmount | string
  }
}

/**
 * Takes dinars and stores them in the smaller unit of MoneyAmount, as do the chips' amounts below.
 */
const line = (name: string, qty: number, dinars: number): SampleLine => ({ name, qty, total: dinars * SCALE })

/**
 * The type demands at least one sample, which sampleAt falls back on. The chips' amounts are
 * written by hand and must follow the lines: 3200 + 350 + 50 = 3600 is collected in full, while
 * 4500 is a first payment on 9000.
 */
export const REEL_SAMPLES: readonly [ReelSample, ...ReelSample[]] = [
  {
    initial: 'م',
    business: 'المدار',
    trade: 'للإلكترونيات والهواتف',
    number: '0142',
    customer: 'زبون نقدي',
    lines: [
      line('هاتف ذكي 256 جيجا', 1, 3200),
      line('سماعة لاسلكية', 1, 350),
      line('واقي شاشة وتركيب', 1, 50),
    ],
    chip: { icon: 'check-circle', label: 'تم التحصيل نقدًا', main: 3600 * SCALE },
  },
  {
    initial: 'ن',
    business: 'النجم',
    trade: 'لقطع غيار السيارات',
    number: '0387',
    customer: 'ورشة الأمان',
    lines: [line('فحمات فرامل أمامية', 2, 220), line('فلتر زيت', 4, 80), line('زيت محرك 5 لتر', 2, 300)],
    chip: { icon: 'clock-circle', label: 'سُجّلت على الحساب', main: 'ورشة الأمان' },
  },
  {
    initial: 'أ',
    business: 'دار الأناقة',
    trade: 'للأزياء والإكسسوارات',
    number: '1206',
    customer: 'هدى الساحلي',
    lines: [line('فستان سهرة', 1, 750), line('حقيبة يد جلد', 1, 420), line('وشاح حرير', 2, 130)],
    chip: { icon: 'whatsapp', label: 'أُرسلت على واتساب', main: 'إلى هدى الساحلي' },
  },
  {
    initial: 'ر',
    business: 'الرواد',
    trade: 'للمقاولات العامة',
    number: '0058',
    customer: 'شركة البيان العقارية',
    lines: [
      line('أعمال الكهرباء', 1, 4500),
      line('تمديدات السباكة', 1, 2800),
      line('مواد ومستلزمات', 1, 1700),
    ],
    chip: { icon: 'wallet-money', label: 'استُلمت دفعة أولى', main: 4500 * SCALE },
  },
  {
    initial: 'ش',
    business: 'صيدلية الشفاء',
    trade: 'أدوية ومستلزمات طبية',
    number: '2291',
    customer: 'زبون نقدي',
    lines: [line('جهاز قياس ضغط', 1, 185), line('فيتامين د 1000', 2, 70), line('معقم يدين', 3, 45)],
    chip: { icon: 'printer-minimalistic', label: 'طُبعت على الطابعة', main: 'إيصال 80 مم' },
  },
]

export function sampleTotal({ lines: [first, second, third] }: ReelSample): MoneyAmount {
  // For the second sample 220 + 80 + 300 = 600 dinars, whatever the quantities.
  return first.total + second.total + third.total
}

/** The sample of a turn. After the last comes the first again. */
export function sampleAt(turn: number): ReelSample {
  // With five samples, turn 5 gives the first and turn 7 the third. The fallback also answers for
  // a negative turn, whose remainder finds no sample.
  return REEL_SAMPLES[turn % REEL_SAMPLES.length] ?? REEL_SAMPLES[0]
}
