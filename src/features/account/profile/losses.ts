/** What goes when an account is closed, in the words that its owner reads before he confirms. */
import { counted, NOUNS } from '@/core/values/counted'
import type { ShopEntry } from '@/store/views/shops'

type Account = {
  /** An owner made it for his staff: it has no book and no team of its own. */
  readonly isStaff?: boolean
  readonly userUid: string | undefined
  readonly shops: readonly Pick<ShopEntry, 'uid' | 'own'>[]
  /** Of the open business, when it is his and has loaded. */
  readonly counts?: { readonly invoices: number; readonly customers: number }
}

export function lossesOf({ isStaff = false, userUid, shops, counts }: Account): string[] {
  const further = shops.filter(({ own, uid }) => own && uid !== userUid).length
  const memberships = shops.filter(({ own }) => !own).length
  const ownBook = [
    counts
      ? `دفترك كاملًا، ${counted(counts.invoices, NOUNS.document)} و${counted(counts.customers, NOUNS.customer)}.`
      : 'دفتر نشاطك أنت بكامله.',
    'الأصناف والمصروفات والقيود والأختام والتواقيع.',
    'فريقك، ورموز الدعوة التي أنشأتها.',
  ]
  return [
    ...(isStaff ? [] : ownBook),
    further > 0 && `وكل نشاط آخر أنشأته على هذا الحساب، ${counted(further, NOUNS.shop)}، بدفاترها وفرقها.`,
    'تسجيل دخولك نفسه، فلن تستطيع الدخول بهذا الحساب مجددًا.',
    memberships > 0 &&
      `عضويتك في ${counted(memberships, NOUNS.shop)} لست صاحبها. المستندات التي كتبتها هناك تبقى فيها.`,
  ].filter((line) => line !== false)
}
