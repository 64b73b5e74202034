/** The pictures of personal accounts, categories and goals: those to choose from, and the one for who chose none. */
import type { PersonalAccount, PfAccountKind } from './accounts'
import { foldedWords, type PersonalCategory, seedKeyOf } from './categories'
import type { PersonalGoal } from './goals'

/**
 * The `as const` keeps each id and hue as a literal, and the types below are derived from those
 * literals. A new picture therefore needs only a row here to become a valid PfIconId. Groups and
 * pictures appear in the order written.
 */
const GROUPS = [
  {
    title: 'البيت والمعيشة',
    icons: [
      { id: 'cart-large', label: 'تموين', hue: 'orange' },
      { id: 'plate', label: 'أكل', hue: 'orange' },
      { id: 'chef-hat-minimalistic', label: 'مطاعم', hue: 'orange' },
      { id: 'donut-bitten', label: 'وجبات سريعة', hue: 'pink' },
      { id: 'cup-hot', label: 'قهوة', hue: 'amber' },
      { id: 'cup-paper', label: 'مشروبات', hue: 'amber' },
      { id: 'home-2', label: 'سكن', hue: 'indigo' },
      { id: 'sofa', label: 'أثاث', hue: 'indigo' },
      { id: 'lightbulb', label: 'كهرباء', hue: 'amber' },
      { id: 'bolt', label: 'طاقة', hue: 'amber' },
      { id: 'waterdrop', label: 'ماء', hue: 'sky' },
      { id: 'fire', label: 'غاز', hue: 'orange' },
    ],
  },
  {
    title: 'التنقل',
    icons: [
      { id: 'gas-station', label: 'وقود', hue: 'slate' },
      { id: 'car', label: 'سيارة', hue: 'slate' },
      { id: 'wheel', label: 'صيانة', hue: 'slate' },
      { id: 'bus', label: 'مواصلات', hue: 'sky' },
      { id: 'scooter', label: 'توصيل', hue: 'pink' },
      { id: 'delivery', label: 'شحن', hue: 'pink' },
      { id: 'suitcase', label: 'سفر', hue: 'teal' },
    ],
  },
  {
    title: 'الاتصال والعمل',
    icons: [
      { id: 'smartphone', label: 'هاتف', hue: 'azure' },
      { id: 'sim-card', label: 'رصيد', hue: 'azure' },
      { id: 'wi-fi-router', label: 'إنترنت', hue: 'azure' },
      { id: 'laptop', label: 'حاسوب', hue: 'indigo' },
      { id: 'mouse', label: 'أدوات', hue: 'indigo' },
      { id: 'devices', label: 'إلكترونيات', hue: 'indigo' },
      { id: 'code', label: 'برمجة', hue: 'violet' },
      { id: 'case', label: 'عمل', hue: 'violet' },
      { id: 'repeat', label: 'اشتراك', hue: 'violet' },
      { id: 'tv', label: 'ترفيه منزلي', hue: 'violet' },
    ],
  },
  {
    title: 'الناس والنفس',
    icons: [
      { id: 'users-group-rounded', label: 'عائلة', hue: 'teal' },
      { id: 'heart', label: 'أحبة', hue: 'pink' },
      { id: 'hand-heart', label: 'صدقة', hue: 'teal' },
      { id: 'gift', label: 'هدية', hue: 'pink' },
      { id: 'confetti', label: 'مناسبات', hue: 'pink' },
      { id: 'health', label: 'صحة', hue: 'teal' },
      { id: 'pill', label: 'دواء', hue: 'teal' },
      { id: 'stethoscope', label: 'طبيب', hue: 'teal' },
      { id: 'square-academic-cap', label: 'تعليم', hue: 'azure' },
      { id: 'book', label: 'كتب', hue: 'azure' },
      { id: 't-shirt', label: 'ملابس', hue: 'violet' },
      { id: 'scissors', label: 'عناية', hue: 'pink' },
      { id: 'dumbbell', label: 'رياضة', hue: 'sky' },
      { id: 'gamepad', label: 'ألعاب', hue: 'violet' },
      { id: 'music-note', label: 'موسيقى', hue: 'violet' },
      { id: 'paw', label: 'حيوانات', hue: 'amber' },
      { id: 'leaf', label: 'حديقة', hue: 'teal' },
    ],
  },
  {
    title: 'المال',
    icons: [
      { id: 'wallet', label: 'محفظة', hue: 'azure' },
      { id: 'wallet-money', label: 'نقد', hue: 'azure' },
      { id: 'banknote', label: 'أوراق نقدية', hue: 'teal' },
      { id: 'money-bag', label: 'مرتب', hue: 'teal' },
      { id: 'hand-money', label: 'دخل', hue: 'teal' },
      { id: 'card', label: 'بطاقة', hue: 'indigo' },
      { id: 'card-transfer', label: 'تحويل', hue: 'sky' },
      { id: 'buildings', label: 'مصرف', hue: 'slate' },
      { id: 'safe-2', label: 'خزنة', hue: 'slate' },
      { id: 'target', label: 'هدف', hue: 'orange' },
      { id: 'shop', label: 'تسوق', hue: 'orange' },
      { id: 'bag-4', label: 'مشتريات', hue: 'orange' },
      { id: 'sale', label: 'تخفيض', hue: 'pink' },
      { id: 'diploma', label: 'مشروع', hue: 'violet' },
      { id: 'refresh-circle', label: 'مسترد', hue: 'sky' },
      { id: 'box', label: 'أخرى', hue: 'slate' },
    ],
  },
] as const

/**
 * The union of the hues used above. A new hue joins it with the first picture that uses it, and
 * one that no picture uses any more drops out, so code that still names it stops compiling.
 */
export type PfHue = (typeof GROUPS)[number]['icons'][number]['hue']

/** Also the name of its drawing. Stored in records: an id that is dropped here falls back to another picture. */
export type PfIconId = (typeof GROUPS)[number]['icons'][number]['id']

/**
 * The label is widened to a plain string, while id and hue stay limited to the values in the
 * groups.
 */
export type PfIcon = { readonly id: PfIconId; readonly label: string; readonly hue: PfHue }

/**
 * Gives the groups one common shape. Without it each would keep its own literal tuple type, with
 * its own length and contents.
 */
export type PfIconGroup = { readonly title: string; readonly icons: readonly PfIcon[] }

/** As the icon sheet shows them. */
export const PF_ICON_GROUPS: readonly PfIconGroup[] = GROUPS

/**
 * All pictures in one list, in group order: 12 + 7 + 10 + 17 + 16 = 62.
 */
export const PF_ICONS: readonly PfIcon[] = PF_ICON_GROUPS.flatMap(({ icons }) => icons)

/**
 * The keys are typed as unknown so that isPfIcon can ask about any value without a cast. Ids have
 * to be unique across all groups, for a later picture with the same id would replace the earlier
 * one here.
 */
const ICON_BY_ID: ReadonlyMap<unknown, PfIcon> = new Map(PF_ICONS.map((icon) => [icon.id, icon]))

/** By the key of a built-in category. */
const ICON_OF_SEED: ReadonlyMap<string, PfIconId> = new Map<string, PfIconId>([
  ['food', 'cart-large'],
  ['fuel', 'gas-station'],
  ['home', 'home-2'],
  ['utilities', 'lightbulb'],
  ['phone', 'smartphone'],
  ['health', 'health'],
  ['school', 'square-academic-cap'],
  ['clothes', 't-shirt'],
  ['outings', 'confetti'],
  ['family', 'users-group-rounded'],
  ['car', 'car'],
  ['other', 'box'],
  ['salary', 'money-bag'],
  ['work', 'case'],
  ['gift', 'gift'],
  ['otherIncome', 'hand-money'],
  ['delivery', 'scooter'],
  ['shopping', 'bag-4'],
  ['electronics', 'devices'],
  ['digital', 'repeat'],
  ['bankFees', 'buildings'],
  ['furniture', 'sofa'],
  ['familySupport', 'card-transfer'],
  ['charity', 'hand-heart'],
  ['care', 'scissors'],
  ['travel', 'suitcase'],
  ['freelance', 'diploma'],
  ['refunds', 'refresh-circle'],
])

/**
 * Built with PfAccountKind as key, so a misspelled kind does not compile, but held under plain
 * string keys. The type does not demand a row for each kind: one without a row gets the fallback
 * in accountIcon.
 */
const ICON_OF_KIND: ReadonlyMap<string, PfIconId> = new Map<PfAccountKind, PfIconId>([
  ['cash', 'wallet-money'],
  ['bank', 'buildings'],
  ['wallet', 'smartphone'],
  ['card', 'card'],
  ['savings', 'safe-2'],
])

/** The first row with one of the name's words decides. */
const WORD_ROWS: readonly { readonly icon: PfIconId; readonly words: readonly string[] }[] = [
  { icon: 'scooter', words: ['وجبات', 'مطاعم', 'مطعم', 'توصيل', 'ديليفري'] },
  { icon: 'cup-hot', words: ['قهوه', 'مقهي', 'كافيه'] },
  { icon: 'cart-large', words: ['اكل', 'تموين', 'بقاله', 'خضار', 'سوق'] },
  { icon: 'gas-station', words: ['بنزين', 'وقود', 'مواصلات'] },
  { icon: 'car', words: ['سياره', 'صيانه', 'ميكانيكي'] },
  { icon: 'home-2', words: ['ايجار', 'سكن', 'بيت', 'شقه'] },
  { icon: 'sofa', words: ['اثاث', 'مكتب', 'نجار', 'نجارين'] },
  { icon: 'lightbulb', words: ['كهرباء', 'ماء', 'مياه'] },
  { icon: 'smartphone', words: ['هاتف', 'انترنت', 'رصيد', 'اتصالات'] },
  { icon: 'health', words: ['صحه', 'دواء', 'طبيب', 'مستشفي', 'صيدليه'] },
  { icon: 'square-academic-cap', words: ['تعليم', 'مدرسه', 'جامعه', 'دوره', 'كتب'] },
  { icon: 't-shirt', words: ['ملابس', 'احذيه'] },
  { icon: 'confetti', words: ['ترفيه', 'خروج', 'سينما'] },
  { icon: 'users-group-rounded', words: ['عائله', 'اسره', 'اهل'] },
  { icon: 'gift', words: ['مناسبات', 'عيد', 'عرس', 'هدايا', 'هديه'] },
  { icon: 'hand-heart', words: ['صدقه', 'صدقات', 'زكاه', 'تبرع'] },
  { icon: 'suitcase', words: ['سفر', 'رحله', 'طيران'] },
  { icon: 'devices', words: ['عمل', 'ادوات', 'اجهزه', 'الكترونيات'] },
  { icon: 'repeat', words: ['اشتراك', 'اشتراكات', 'دومين', 'استضافه', 'رقميه', 'خدمات'] },
  { icon: 'buildings', words: ['رسوم', 'مصرفيه', 'عموله', 'مصرف'] },
  { icon: 'diploma', words: ['مشاريع', 'مشروع', 'عقد', 'حر'] },
  { icon: 'money-bag', words: ['مرتب', 'راتب'] },
  { icon: 'bag-4', words: ['تسوق', 'مشتريات'] },
  { icon: 'scissors', words: ['عنايه', 'حلاقه', 'تجميل'] },
  { icon: 'dumbbell', words: ['رياضه', 'نادي'] },
  { icon: 'refresh-circle', words: ['مسترد', 'مسترده', 'استرجاع'] },
  { icon: 'hand-money', words: ['دخل'] },
]

/**
 * The words are folded exactly as the names are, or some could never match: "الكترونيات" loses its
 * first two letters in a name, so it has to lose them here too. This is done once, when the module
 * loads, and the order of the rows is kept because it decides between matches.
 */
const FOLDED_ROWS = WORD_ROWS.map(({ icon, words }) => ({ icon, words: new Set(words.flatMap(foldedWords)) }))

/**
 * Narrows a stored or unknown value to an id that still has a picture. An absent icon gives false,
 * so callers need no separate test for it.
 */
export function isPfIcon(value: unknown): value is PfIconId {
  return ICON_BY_ID.has(value)
}

/**
 * Gives a picture for any id: an unknown or absent one is drawn as "box".
 */
export function pfIcon(id: string | undefined): PfIcon {
  // The cast holds only while "box" is among the groups, since a Map lookup is typed as possibly
  // undefined. Keep that id when pictures are changed.
  return ICON_BY_ID.get(id) ?? (ICON_BY_ID.get('box') as PfIcon)
}

/** By whole words: "مطعمنا" is no restaurant. */
export function iconForName(name: string): PfIconId | undefined {
  const words = foldedWords(name)
  // The order of the rows outranks the order of the words in the name: "عمل سفر" gives the
  // suitcase, because the row with "سفر" stands before the one with "عمل". Without a match the
  // result is undefined, which leaves the fallback to the caller.
  return FOLDED_ROWS.find((row) => words.some((word) => row.words.has(word)))?.icon
}

/**
 * The icon is any string here, not a PfIconId, because a record may hold an id that no longer has
 * a picture. That is why the three functions below test it before use.
 */
type Chosen = { readonly icon?: string }

/**
 * Tries four sources in turn: the category's own choice, its built-in key, the words of its name,
 * and at last its kind. The key comes before the name, so a built-in category keeps its picture
 * when it is renamed.
 */
export function categoryIcon({
  id,
  name,
  kind,
  icon,
}: Pick<PersonalCategory, 'id' | 'name' | 'kind'> & Chosen): PfIcon {
  if (isPfIcon(icon)) return pfIcon(icon)
  const otherwise = kind === 'income' ? 'hand-money' : 'box'
  // An id without the built-in prefix, or with a key that has no row, misses the map and moves on
  // to the name. So "seed-food" renamed "سفر" stays a cart, while "seed-old" with that name gets
  // the suitcase.
  return pfIcon(ICON_OF_SEED.get(seedKeyOf(id) ?? '') ?? iconForName(name) ?? otherwise)
}

/**
 * The name plays no part here: after the account's own choice only its kind counts. A chosen id
 * that is gone is ignored, so a cash account falls back to "wallet-money".
 */
export function accountIcon({ kind, icon }: Pick<PersonalAccount, 'kind'> & Chosen): PfIcon {
  return pfIcon(isPfIcon(icon) ? icon : (ICON_OF_KIND.get(kind) ?? 'wallet'))
}

/**
 * A goal has neither a built-in key nor a kind to go by, so after its own choice only the words of
 * its name are tried, then "target".
 */
export function goalIcon({ name, icon }: Pick<PersonalGoal, 'name'> & Chosen): PfIcon {
  return pfIcon(isPfIcon(icon) ? icon : (iconForName(name) ?? 'target'))
}
