/**
 * What a member of a business may do: the capabilities that each role gives,
 * and the grants by which an owner adjusts them for one person.
 */

const CAPABILITIES = [
  'sell',
  'managePayments',
  'manageCatalogue',
  'manageExpenses',
  'seeReports',
  'deleteDocuments',
  'manageSettings',
  'manageMembers',
  'closeAccounts',
  'wipeLedger',
  'seeActivity',
  'seeCost',
  'editSales',
  'voidOwnSales',
  'returnSales',
  'deletePayments',
  'adjustAccounts',
  'changePrices',
  'giveDiscounts',
  'reopenBooks',
  'siteWork',
  'recordExpenses',
] as const

export type Capability = (typeof CAPABILITIES)[number]

/** What something asks for: of several capabilities, all. */
export type Needed = Capability | readonly Capability[]

export type CapabilitySet = { readonly [Name in Capability]: boolean }

/** One person's departures from his role. */
export type Grants = { readonly [Name in Capability]?: boolean }

function setOf(given: readonly Capability[]): CapabilitySet {
  const entries = CAPABILITIES.map((name) => [name, given.includes(name)])
  return Object.freeze(Object.fromEntries(entries))
}

export const NO_CAPABILITIES: CapabilitySet = setOf([])

/** Held by owners and partners, and by nobody else whatever his grants. */
export const OWNER_ONLY: readonly Capability[] = ['wipeLedger', 'manageMembers']

/** These tell the office from the building site, so only a change of role moves them. */
export const FIXED_BY_ROLE: readonly Capability[] = ['closeAccounts', 'siteWork']

const EVERYTHING = setOf(CAPABILITIES)

const CAPABILITIES_BY_ROLE = new Map<string | undefined, CapabilitySet>([
  ['owner', EVERYTHING],
  ['partner', EVERYTHING],
  ['manager', setOf(CAPABILITIES.filter((name) => !OWNER_ONLY.includes(name) && name !== 'seeActivity'))],
  [
    'cashier',
    setOf([
      'sell',
      'managePayments',
      'manageCatalogue',
      'closeAccounts',
      'voidOwnSales',
      'changePrices',
      'giveDiscounts',
      'recordExpenses',
    ]),
  ],
  [
    'accountant',
    setOf([
      'managePayments',
      'manageExpenses',
      'seeReports',
      'closeAccounts',
      'seeActivity',
      'seeCost',
      'deletePayments',
      'adjustAccounts',
      'recordExpenses',
    ]),
  ],
  ['engineer', setOf(['siteWork'])],
])

const GRANTABLE = CAPABILITIES.filter(grantable)

/** The owner, the partners and the managers: no other role has the office's right and the building site's. */
export function isInCharge(capabilities: CapabilitySet): boolean {
  return holds(capabilities, FIXED_BY_ROLE)
}

export function holds(capabilities: CapabilitySet, needed: Needed): boolean {
  return [needed].flat().every((name) => capabilities[name])
}

export function grantable(capability: Capability): boolean {
  return !OWNER_ONLY.includes(capability) && !FIXED_BY_ROLE.includes(capability)
}

/** A mistyped or retired role gives nothing. */
export function capabilitiesOf(role: string | undefined): CapabilitySet {
  return CAPABILITIES_BY_ROLE.get(role) ?? NO_CAPABILITIES
}

/** The role's capabilities with one person's grants laid over them. Owners and engineers take no grants. */
export function capabilitiesFor(role: string | undefined, grants?: Grants | null): CapabilitySet {
  const ofRole = capabilitiesOf(role)
  if (!grants || role === 'owner' || role === 'engineer' || ofRole === NO_CAPABILITIES) return ofRole

  const granted: Record<Capability, boolean> = { ...ofRole }
  for (const name of GRANTABLE) {
    const grant = grants[name]
    if (typeof grant === 'boolean') granted[name] = grant
  }
  return granted
}

/** The grants to store so that a person of this role has the wanted capabilities. */
export function grantsFor(role: string | undefined, wanted: CapabilitySet): Grants {
  const ofRole = capabilitiesOf(role)
  const departures = GRANTABLE.filter((name) => wanted[name] !== ofRole[name])
  return Object.fromEntries(departures.map((name) => [name, wanted[name]]))
}

export function grantCount(grants?: Grants | null): { readonly added: number; readonly removed: number } {
  const countOf = (value: boolean) => GRANTABLE.filter((name) => grants?.[name] === value).length
  return { added: countOf(true), removed: countOf(false) }
}

export type PermissionGroup = {
  readonly title: string
  readonly items: readonly { readonly key: Capability; readonly label: string; readonly hint?: string }[]
}

/** Every grantable capability, as the permissions screen offers it. */
export const PERMISSION_GROUPS: readonly PermissionGroup[] = [
  {
    title: 'البيع',
    items: [
      { key: 'sell', label: 'البيع', hint: 'فاتورة جديدة ونقطة البيع' },
      { key: 'changePrices', label: 'تغيير سعر الصنف عند البيع' },
      { key: 'giveDiscounts', label: 'الخصم على الفاتورة' },
      { key: 'voidOwnSales', label: 'إلغاء أو إرجاع بيعه هو في نفس اليوم', hint: 'مع ذكر السبب' },
      { key: 'returnSales', label: 'إرجاع أي بيع وردّ ثمنه', hint: 'شاشة «راجع»، لأي فاتورة وأي يوم' },
      { key: 'editSales', label: 'تعديل فاتورة محفوظة', hint: 'تغيير أصنافها أو أسعارها بعد الحفظ' },
    ],
  },
  {
    title: 'المال',
    items: [
      { key: 'managePayments', label: 'قبض الدفعات والإيصالات' },
      { key: 'deletePayments', label: 'حذف دفعة مسجّلة' },
      {
        key: 'adjustAccounts',
        label: 'تسوية حساب الزبون',
        hint: 'شطب دين، الرصيد الافتتاحي، صرف رصيده نقدًا',
      },
    ],
  },
  {
    title: 'الأصناف والمصروفات',
    items: [
      { key: 'manageCatalogue', label: 'الأصناف والأسعار والمخزون', hint: 'الوارد والجرد أيضًا' },
      { key: 'seeCost', label: 'التكلفة والربح', hint: 'سعر الشراء وهامش الربح في الأصناف والفواتير' },
      { key: 'manageExpenses', label: 'المصروفات والموردون والموظفون' },
      {
        key: 'recordExpenses',
        label: 'تسجيل مصروف يدفعه',
        hint: 'يُسجَّل باسمه، ولا يعدّل مصروفات غيره ولا يحذفها',
      },
    ],
  },
  {
    title: 'التقارير والرقابة',
    items: [
      { key: 'seeReports', label: 'التقارير والحسابات' },
      { key: 'seeActivity', label: 'سجل النشاط', hint: 'من فعل ماذا في الدفتر' },
    ],
  },
  {
    title: 'الإدارة',
    items: [
      { key: 'manageSettings', label: 'الإعدادات', hint: 'البيانات والترقيم وطرق الدفع وتصميم المستندات' },
      { key: 'deleteDocuments', label: 'حذف المستندات', hint: 'الفواتير والمصروفات وغيرها' },
      { key: 'reopenBooks', label: 'إعادة فتح الدفاتر المقفلة' },
    ],
  },
]
