/** What the release in hand has brought. Its key stands with the device's mark, in `core/settings/whatsNew`. */
import type { FlatIconName } from '@/ui/icons/FlatIcon'

/**
 * Serves twice in the sheet, as its label and as the visible heading.
 */
export const WHATS_NEW_TITLE = 'ما الجديد في سابرل'

export const WHATS_NEW_LEAD = 'أوراقك تُحفظ الآن مع سجلاتها، وما تصنعه بنفسك تُحسب تكلفته من مكوناته.'

/**
 * Without an icon the sheet leaves out the tile, and the words take the whole row.
 */
type Note = { readonly icon?: FlatIconName; readonly title: string; readonly text: string }

/**
 * Shown in this order. The title is the React key in the sheet, so no two notes may have the same
 * one.
 */
export const WHATS_NEW: readonly Note[] = [
  {
    icon: 'paperclip',
    title: 'المرفقات',
    text: 'صوّر فاتورة المورد أو إيصال الدفع، أو أرفق ملف PDF أو Excel أو Word، بأي فاتورة أو مصروف أو زبون أو صنف. وتجدها كلها في «المرفقات» من المزيد.',
  },
  {
    icon: 'scale',
    title: 'المكونات',
    text: 'اكتب مما يتكوّن الصنف، فتُحسب تكلفته من أسعار شراء مكوناته ويظهر ربحك منه قبل أن تبيع. وما يُصنع عند الطلب تنقص مكوناته من المخزون مع كل بيع.',
  },
  {
    icon: 'box',
    title: 'إنتاج',
    text: 'ما تصنعه مسبقًا، كالطوب أو الكراسي، سجّله بزر «إنتاج» في شاشة الصنف: تنقص المكونات من المخزون، ويزيد الصنف المصنوع بتكلفتها.',
  },
]
