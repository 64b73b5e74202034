/** The films that the app knows of before the service has named any. */
import { DEFAULT_ASPECTS, type Walkthrough } from './walkthrough'

/**
 * What differs from film to film. The version, the availability and the aspects are the same for
 * every row and are added at the end, so the type refuses a row that tries to set them. Picking
 * the fields from Walkthrough keeps the rows in step with it when a field's type changes.
 */
type Row = Pick<Walkthrough, 'id' | 'businessTypes' | 'title' | 'blurb' | 'seconds'>

/**
 * Each id must be unique and fit the catalogue's pattern, a small letter followed by small
 * letters, digits or hyphens. It names the film's files and ties a published entry to its row
 * here, whose blurb steps in when the entry has none. An id need not equal its trade: office
 * serves services. The first row that lists a trade is that trade's film, so a second row for it
 * would not be found that way, and rows for all trades are passed over in that search. The seconds
 * give both lengths: 163 becomes 3 minutes, or 2:43.
 */
const ROWS: readonly Row[] = [
  {
    id: 'contracting',
    businessTypes: ['contracting'],
    title: 'سابرل للمقاولات',
    blurb: 'المشاريع وعهدة العميل، والعمالة والمعدات، وفواتير المشروع.',
    seconds: 163,
  },
  {
    id: 'rentals',
    businessTypes: ['rentals'],
    title: 'سابرل للعقارات والإيجارات',
    blurb: 'العقارات والوحدات، والعقود، وتحصيل الإيجار في موعده.',
    seconds: 111,
  },
  {
    id: 'office',
    businessTypes: ['services'],
    title: 'سابرل للمكاتب والخدمات',
    blurb: 'الملفات والعملاء، والفواتير، ومتابعة التحصيل.',
    seconds: 119,
  },
  {
    id: 'freelance',
    businessTypes: ['freelance'],
    title: 'سابرل للعمل الحر',
    blurb: 'العملاء والأعمال، والفواتير، وما بقي لك عند كل عميل.',
    seconds: 103,
  },
  {
    id: 'gym',
    businessTypes: ['gym'],
    title: 'سابرل للأندية والاشتراكات',
    blurb: 'المشتركون والخطط، وتسجيل الحضور، وتجديد الاشتراكات.',
    seconds: 196,
  },
  {
    id: 'retail',
    businessTypes: ['retail'],
    title: 'سابرل للتجارة العامة',
    blurb: 'الأصناف والبيع، والديون، والمخزون.',
    seconds: 112,
  },
  {
    id: 'grocery',
    businessTypes: ['grocery'],
    title: 'سابرل للمواد الغذائية',
    blurb: 'الأصناف بالباركود، والبيع السريع، وتواريخ الانتهاء.',
    seconds: 114,
  },
  {
    id: 'pharmacy',
    businessTypes: ['pharmacy'],
    title: 'سابرل للصيدليات',
    blurb: 'الأدوية والاسم العلمي، وتواريخ الانتهاء، والبيع.',
    seconds: 75,
  },
  {
    id: 'electronics',
    businessTypes: ['electronics'],
    title: 'سابرل للإلكترونيات والهواتف',
    blurb: 'الأجهزة بالرقم التسلسلي، والضمان، والصيانة.',
    seconds: 100,
  },
  {
    id: 'clothing',
    businessTypes: ['clothing'],
    title: 'سابرل للملابس والأحذية',
    blurb: 'المقاسات والألوان، والوارد بالمقاسات، والتخفيضات.',
    seconds: 101,
  },
  {
    id: 'restaurant',
    businessTypes: ['restaurant'],
    title: 'سابرل للمطاعم',
    blurb: 'المنيو والإضافات، والمطبخ، والتوصيل ومحاسبة السائق.',
    seconds: 133,
  },
  {
    id: 'cafe',
    businessTypes: ['cafe'],
    title: 'سابرل للمقاهي',
    blurb: 'المنيو والإضافات، وشاشة البار، وتكلفة كل كوب.',
    seconds: 82,
  },
  {
    id: 'bakery',
    businessTypes: ['bakery'],
    title: 'سابرل للمخابز والحلويات',
    blurb: 'تكلفة الخبز من مكوناته، والتغليف، والبيع على الحساب.',
    seconds: 75,
  },
  {
    id: 'wholesale',
    businessTypes: ['wholesale'],
    title: 'سابرل للجملة والتوزيع',
    blurb: 'قوائم الأسعار، ويوم المندوب، والحمولة، والتحصيل.',
    seconds: 112,
  },
  {
    id: 'core-sales',
    businessTypes: 'all',
    title: 'المبيعات والزبائن والتحصيل',
    blurb: 'الفاتورة، وحساب الزبون، واستلام المبالغ.',
    seconds: 130,
  },
  {
    id: 'core-purchases',
    businessTypes: 'all',
    title: 'الموردون والمشتريات والمصروفات',
    blurb: 'فاتورة الشراء، وحساب المورّد، والمصروفات.',
    seconds: 101,
  },
  {
    id: 'core-cheques',
    businessTypes: 'all',
    title: 'الصكوك',
    blurb: 'الصكوك المستلمة والصادرة ومواعيدها.',
    seconds: 58,
  },
  {
    id: 'core-staff',
    businessTypes: 'all',
    title: 'الموظفون والرواتب والحضور',
    blurb: 'الفريق والأدوار، والرواتب والسلف، والبصمة.',
    seconds: 81,
  },
  {
    id: 'core-accounting',
    businessTypes: 'all',
    title: 'الحسابات والتقارير',
    blurb: 'القيود والقوائم المالية، وتقارير البيع والربح.',
    seconds: 53,
  },
  {
    id: 'core-ruzmal',
    businessTypes: 'all',
    title: 'رزمال',
    blurb: 'اكتب له أو كلّمه، وهو يسجّل ويجيب.',
    seconds: 67,
  },
]

/**
 * Built once, when the module is loaded, and used as the default list by the functions of the
 * catalogue. No file or poster is named, so the addresses come from the id and the version: office
 * leads to office.jpg?v=1. The films are available until a catalogue is merged that leaves them
 * out, and merging makes changed copies and leaves these objects as they are.
 */
export const WALKTHROUGHS: readonly Walkthrough[] = ROWS.map((row) => ({
  ...row,
  version: 1,
  available: true,
  ...DEFAULT_ASPECTS,
}))
