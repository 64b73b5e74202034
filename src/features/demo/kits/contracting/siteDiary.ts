/** What the site engineer of the demo wrote down at the end of each day. */
import type { SiteDiaryEntry } from '@/core/projects/site/siteDiary'
import type { RecordId } from '@/core/records/record'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { type ContractingBook, HOUSE, VILLA } from './contractingBook'

/**
 * The three fields left out are supplied by the tuple and by `writeDiary`, so an entry cannot
 * contradict the day or the project it is listed under.
 */
type Written = Omit<SiteDiaryEntry, 'id' | 'date' | 'projectId'>

/**
 * Offsets count from today, with 0 for today and -1 for yesterday. The villa's worker counts from
 * 0 back to -4 are 6, 6, 5, 6, 4, the same as `CREW_LATELY` in siteWork.ts; change one and the
 * other must follow, or the diary and the wage marks disagree.
 */
const DAYS: readonly (readonly [projectId: RecordId, offset: number, entry: Written])[] = [
  [
    VILLA,
    0,
    {
      workers: 6,
      workDone: 'تجهيز شدة سقف الدور الأول وتركيب حديد الجسور',
      materials: [
        { name: 'خشب شدة', qty: 60, unit: 'لوح' },
        { name: 'حديد 16', qty: 1.2, unit: 'طن' },
      ],
      weather: 'مشمس',
    },
  ],
  [
    VILLA,
    -1,
    {
      workers: 6,
      workDone: 'صب أعمدة الدور الأول',
      materials: [{ name: 'خرسانة جاهزة', qty: 14, unit: 'م³' }],
      weather: 'مشمس',
      notes: 'تأخر وصول المضخة ساعتين',
    },
  ],
  [VILLA, -2, { workers: 5, workDone: 'تركيب قوالب الأعمدة والتربيط', weather: 'غائم' }],
  [
    VILLA,
    -3,
    {
      workers: 6,
      workDone: 'بناء جدران الدور الأرضي من الجهة الشمالية',
      materials: [
        { name: 'بلوك 20', qty: 800, unit: 'قطعة' },
        { name: 'إسمنت', qty: 25, unit: 'كيس' },
      ],
      weather: 'رياح',
    },
  ],
  [
    VILLA,
    -4,
    {
      workers: 4,
      workDone: 'تسوية أرضية الدور الأرضي',
      weather: 'مشمس',
      notes: 'زيارة المالك واعتماد مواقع النوافذ',
    },
  ],
  [HOUSE, -2, { workers: 2, workDone: 'حفر قواعد السور الخارجي', weather: 'غائم' }],
  [HOUSE, -5, { workers: 2, workDone: 'تنظيف الموقع وإزالة المخلفات', weather: 'مشمس' }],
]

export function writeDiary(book: ContractingBook, day: DayFrom): void {
  // The offset becomes a date only here, so the diary moves along with the day on which the demo
  // is opened.
  for (const [projectId, offset, entry] of DAYS) book.diary(day(offset), projectId, entry)
}
