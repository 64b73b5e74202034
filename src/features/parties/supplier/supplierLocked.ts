/** What a member finds in place of a supplier's account when he may not see it. */
export const SUPPLIER_LOCKED = {
  icon: 'lock',
  title: 'حساب المورّد لصاحب النشاط',
  body: 'حسابك يسجّل البيع، ولا يرى مشتريات المحل ولا ما عليه للمورّدين.',
} as const
