/** Starting and deleting a business, opening the personal space, and the sentences for what goes wrong. */
import { normalizeArabic } from '@/core/values/arabicText'
import { expectBusinessGone } from '@/store/session/memberships'
import { shopUid } from '@/store/writes/paths'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { ACCOUNT_ERRORS, ERASED_WITHIN_MS } from './account'
import { askService, ServiceError } from './askService'

export type NamedBusiness = { readonly shop: string; readonly name: string }

/** What a deletion would take away. */
export type BusinessSurvey = NamedBusiness & {
  /** The team, without the owner. */
  readonly members: number
  /** The number of records in each collection that has any. */
  readonly counts: { readonly [collection: string]: number }
}

export type DeletedBusiness = {
  /** How many members lost their place in it. */
  readonly detached: number
  readonly otherBusinesses: readonly NamedBusiness[]
}

export type PersonalSpace = NamedBusiness & { readonly existing: boolean }

type PersonalSpaceOptions = {
  /** Turns the account's own book, while it is empty, into the space. */
  readonly here?: boolean
  readonly platform?: string
}

const PERSONAL_SPACE_NAME = 'محفظتي'

const NOT_DELETED = 'تعذّر حذف النشاط. حاول مجددًا، وإن تكرر راسلنا.'
const NOT_CREATED = 'تعذّر إنشاء النشاط. حاول مجددًا.'
const NOT_OPENED = 'تعذّر فتح «محفظتي». حاول مجددًا.'

export const BUSINESS_ERRORS: ReadonlyMap<string, string> = new Map([
  ['owner_only', 'صاحب النشاط وحده يستطيع حذفه.'],
  ['confirm_name', 'الاسم المكتوب لا يطابق اسم النشاط.'],
  ['already_running', 'الحذف جارٍ الآن. انتظر قليلًا.'],
  ['survey_failed', 'تعذّرت قراءة بيانات النشاط. حاول مجددًا.'],
  ['delete_failed', NOT_DELETED],
])

export const NEW_BUSINESS_ERRORS: ReadonlyMap<string, string> = new Map([
  ['staff_only', 'هذا الحساب أنشأه صاحب نشاط لموظف، ولا يبدأ نشاطًا خاصًا.'],
  ['too_many', 'وصلت إلى أكبر عدد من الأنشطة لحساب واحد.'],
  ['bad_name', 'اكتب اسم النشاط.'],
  ['create_failed', NOT_CREATED],
])

export const PERSONAL_SPACE_ERRORS: ReadonlyMap<string, string> = new Map([
  ['staff_only', 'هذا الحساب أنشأه صاحب نشاط لموظف، ولا يفتح مساحة شخصية.'],
  ['already_personal', 'لديك مساحة «محفظتي» بالفعل.'],
  ['not_empty', 'هذا الدفتر فيه سجلات، فلا يتحول إلى مساحة شخصية. افتح «محفظتي» من قائمة النشاط.'],
  ['create_failed', NOT_OPENED],
])

export function businessError(code: string): string {
  return BUSINESS_ERRORS.get(code) ?? ACCOUNT_ERRORS.get(code) ?? NOT_DELETED
}

export function newBusinessError(code: string): string {
  return NEW_BUSINESS_ERRORS.get(code) ?? ACCOUNT_ERRORS.get(code) ?? NOT_CREATED
}

export function personalSpaceError(code: string): string {
  return (
    PERSONAL_SPACE_ERRORS.get(code) ?? NEW_BUSINESS_ERRORS.get(code) ?? ACCOUNT_ERRORS.get(code) ?? NOT_OPENED
  )
}

export function confirmsBusiness(typed: string, name: string): boolean {
  return normalizeArabic(typed) === normalizeArabic(name)
}

export function businessSurvey(): Promise<Partial<BusinessSurvey>> {
  return askService<BusinessSurvey>('/api/business', { as: 'business', fallback: 'survey_failed' })
}

/** Deletes the open business. `confirmName` is its name as the owner typed it. */
export async function deleteBusiness(confirmName: string): Promise<DeletedBusiness> {
  refuseWhileViewing()
  // His row may vanish before the answer comes, and he must not be told that he was removed from the team.
  expectBusinessGone(shopUid())
  try {
    const answer = await askService<DeletedBusiness>('/api/business/delete', {
      as: 'business',
      body: { confirmName },
      fallback: 'delete_failed',
      limitMs: ERASED_WITHIN_MS,
    })
    return { detached: answer.detached ?? 0, otherBusinesses: answer.otherBusinesses ?? [] }
  } catch (error) {
    expectBusinessGone(undefined)
    throw error
  }
}

export async function createBusiness(typedName: string): Promise<NamedBusiness> {
  const { shop, name } = await create({ name: typedName.trim() })
  return { shop, name }
}

export function createPersonalSpace({ here, platform }: PersonalSpaceOptions = {}): Promise<PersonalSpace> {
  return create({ kind: 'personal', name: PERSONAL_SPACE_NAME, here: here || undefined, platform })
}

async function create(
  body: PersonalSpaceOptions & { name: string; kind?: 'personal' },
): Promise<PersonalSpace> {
  refuseWhileViewing()
  const answer = await askService<PersonalSpace>('/api/business', { body, fallback: 'create_failed' })
  if (!answer.shop) throw new ServiceError('create_failed')
  return { shop: answer.shop, name: answer.name ?? body.name, existing: Boolean(answer.existing) }
}
