/** The words of each trade: what screens, papers and the assistant call the place, its people and its goods. */
import { NOUNS, type NounForms } from '@/core/values/counted'
import { type BusinessType, businessTypeOf, type TypedSettings } from './businessTypes'

type PlaceWords = {
  /** Absent, as are `placeThe` and `placePlural`, where there is no place: callers fall back to `book`. */
  readonly place?: string
  readonly placeThe?: string
  readonly placePlural?: string
  /** Said to the owner: "your shop". */
  readonly placeYour: string
  /** Said by the owner: "my shop". */
  readonly placeMy: string
  /** The words around the place noun agree with it. */
  readonly placeFeminine: boolean
  /** The label of the name field, the same said to the owner, and the question for it. */
  readonly placeName: string
  readonly placeNameYour: string
  readonly placeNameAsk: string
  /** The title of the screen of business details. */
  readonly placeDetails: string
  readonly book: string
  readonly owner: string
}

type CustomerWords = {
  readonly customer: string
  readonly customers: string
  readonly customerNoun: NounForms
}

type ItemWords = {
  readonly item: string
  readonly items: string
  /** The button that adds a line. */
  readonly itemAnother: string
  /** Shown in an empty line. */
  readonly itemPick: string
  /** Shown in the empty name field of a new one. */
  readonly itemExample?: string
}

type ProjectWords = {
  readonly project: string
  readonly projectThe: string
  /** Indefinite, as the object of a verb. */
  readonly projectAcc: string
  readonly projects: string
  /** The plural without its article. */
  readonly projectsBare: string
  readonly projectNew: string
  readonly projectFor: string
  readonly projectsNone: string
}

export type BusinessWords = PlaceWords &
  CustomerWords &
  ItemWords &
  ProjectWords & {
    /** Shown in the empty name field. */
    readonly placeNameExample: string
    /** The label of the eat-in order channel, where there is one. */
    readonly dineIn?: string
    /** Eating in is offered only once the business has tables. */
    readonly dineInNeedsTables?: boolean
  }

export const SHOP_UNIT = 'محل'

type PlaceForms = readonly [bare: string, the: string, your: string, my: string, plural: string]

function placeWords(
  [place, the, your, my, plural]: PlaceForms,
  gender: 'masculine' | 'feminine',
): PlaceWords {
  return {
    place,
    placeThe: the,
    placeYour: your,
    placeMy: my,
    placePlural: plural,
    placeFeminine: gender === 'feminine',
    placeName: `اسم ${the}`,
    placeNameYour: `اسم ${your}`,
    placeNameAsk: `ما اسم ${your}؟`,
    placeDetails: `بيانات ${the}`,
    book: `دفتر ${the}`,
    owner: `صاحب ${the}`,
  }
}

const COMPANY = placeWords(['شركة', 'الشركة', 'شركتك', 'شركتي', 'الشركات'], 'feminine')

const CLIENTS: CustomerWords = { customer: 'عميل', customers: 'العملاء', customerNoun: NOUNS.client }

const BILLED_ITEMS: ItemWords = {
  item: 'بند',
  items: 'البنود',
  itemAnother: 'بند آخر',
  itemPick: 'اختر بندًا',
  itemExample: 'مثال: كيس إسمنت',
}

const SERVICES: ItemWords = {
  item: 'خدمة',
  items: 'الخدمات',
  itemAnother: 'خدمة أخرى',
  itemPick: 'اختر خدمة',
  itemExample: 'مثال: استشارة لمدة ساعة',
}

const PROJECTS: ProjectWords = {
  project: 'مشروع',
  projectThe: 'المشروع',
  projectAcc: 'مشروعًا',
  projects: 'المشاريع',
  projectsBare: 'مشاريع',
  projectNew: 'مشروع جديد',
  projectFor: 'للمشروع',
  projectsNone: 'لا مشاريع بعد.',
}

const FILES: ProjectWords = {
  project: 'ملف',
  projectThe: 'الملف',
  projectAcc: 'ملفًا',
  projects: 'الملفات',
  projectsBare: 'ملفات',
  projectNew: 'ملف جديد',
  projectFor: 'للملف',
  projectsNone: 'لا ملفات بعد.',
}

const SHOP: BusinessWords = {
  ...placeWords([SHOP_UNIT, 'المحل', 'محلّك', 'محلي', 'المحلات'], 'masculine'),
  ...PROJECTS,
  placeNameExample: 'مثال: محل النور للمواد الغذائية',
  customer: 'زبون',
  customers: 'الزبائن',
  customerNoun: NOUNS.customer,
  item: 'صنف',
  items: 'الأصناف',
  itemAnother: 'صنف آخر',
  itemPick: 'اختر صنفًا',
  itemExample: 'مثال: مياه معدنية 500 مل',
}

export const WORDS: Readonly<Record<BusinessType, BusinessWords>> = {
  retail: SHOP,
  grocery: SHOP,
  electronics: {
    ...SHOP,
    placeNameExample: 'مثال: محل الأمل للهواتف والإلكترونيات',
    itemExample: 'مثال: سماعة بلوتوث',
  },
  clothing: {
    ...SHOP,
    placeNameExample: 'مثال: محل الأناقة للملابس والأحذية',
    itemExample: 'مثال: حزام جلد',
  },
  wholesale: { ...SHOP, ...COMPANY, placeNameExample: 'مثال: شركة النور للتوزيع' },
  restaurant: {
    ...SHOP,
    ...placeWords(['مطعم', 'المطعم', 'مطعمك', 'مطعمي', 'المطاعم'], 'masculine'),
    placeNameExample: 'مثال: مطعم البحر',
    itemExample: 'مثال: شوربة عدس',
    items: 'المنيو',
    dineIn: 'في المطعم',
  },
  cafe: {
    ...SHOP,
    ...placeWords(['مقهى', 'المقهى', 'مقهاك', 'مقهاي', 'المقاهي'], 'masculine'),
    placeNameExample: 'مثال: مقهى الواحة',
    itemExample: 'مثال: قهوة عربية',
    items: 'المنيو',
    dineIn: 'في المقهى',
  },
  bakery: {
    ...SHOP,
    ...placeWords(['مخبز', 'المخبز', 'مخبزك', 'مخبزي', 'المخابز'], 'masculine'),
    placeNameExample: 'مثال: مخبز وحلويات الهناء',
    itemExample: 'مثال: خبز بالسمسم',
    dineIn: 'في المخبز',
    dineInNeedsTables: true,
  },
  gym: {
    ...SHOP,
    ...placeWords(['نادٍ', 'النادي', 'ناديك', 'ناديّ', 'النوادي'], 'masculine'),
    placeNameExample: 'مثال: نادي الأبطال الرياضي',
    customer: 'مشترك',
    customers: 'المشتركين',
    customerNoun: NOUNS.member,
  },
  pharmacy: {
    ...SHOP,
    ...placeWords(['صيدلية', 'الصيدلية', 'صيدليتك', 'صيدليتي', 'الصيدليات'], 'feminine'),
    placeNameExample: 'مثال: صيدلية الشفاء',
    itemExample: 'مثال: باراسيتامول 500 ملغ',
  },
  contracting: {
    ...COMPANY,
    ...CLIENTS,
    ...BILLED_ITEMS,
    ...PROJECTS,
    placeNameExample: 'مثال: شركة البناء الحديث للمقاولات',
    items: 'البنود والمواد',
  },
  services: {
    ...placeWords(['مكتب', 'المكتب', 'مكتبك', 'مكتبي', 'المكاتب'], 'masculine'),
    ...CLIENTS,
    ...SERVICES,
    ...FILES,
    placeNameExample: 'مثال: مكتب الريادة للاستشارات الهندسية',
  },
  freelance: {
    ...CLIENTS,
    ...SERVICES,
    ...PROJECTS,
    placeYour: 'عملك',
    placeMy: 'عملي',
    placeFeminine: false,
    placeName: 'اسمك التجاري',
    placeNameYour: 'اسمك التجاري',
    placeNameAsk: 'ما اسمك التجاري؟',
    placeNameExample: 'مثال: سارة للتصميم',
    placeDetails: 'بياناتك',
    book: 'دفترك',
    owner: 'أنت',
  },
  rentals: {
    ...placeWords(['نشاط', 'النشاط', 'نشاطك', 'نشاطي', 'الأنشطة'], 'masculine'),
    ...BILLED_ITEMS,
    ...PROJECTS,
    placeNameExample: 'مثال: عقارات الصابري',
    owner: 'المالك',
    customer: 'مستأجر',
    customers: 'المستأجرين',
    customerNoun: NOUNS.tenant,
  },
  personal: {
    ...PROJECTS,
    placeYour: 'ماليتك',
    placeMy: 'ماليتي',
    placeFeminine: true,
    placeName: 'اسم المساحة',
    placeNameYour: 'اسم مساحتك',
    placeNameAsk: 'ما اسم مساحتك؟',
    placeNameExample: 'مثال: محفظتي',
    placeDetails: 'بياناتك',
    book: 'محفظتي',
    owner: 'أنت',
    customer: 'شخص',
    customers: 'الأشخاص',
    customerNoun: NOUNS.person,
    item: 'تصنيف',
    items: 'التصنيفات',
    itemAnother: 'تصنيف آخر',
    itemPick: 'اختر تصنيفًا',
  },
}

export function wordsFor(settings?: TypedSettings): BusinessWords {
  return WORDS[businessTypeOf(settings)]
}
