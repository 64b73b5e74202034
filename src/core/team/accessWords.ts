/** The words in which the access rules are written: each is one question about one request. */
import type { Capability, CapabilitySet } from './capabilities'
import type { ShopRole } from './membership'

type Fields = { readonly [field: string]: unknown }

/** Who a signed-in user is in one business. */
export type Member = {
  readonly uid: string
  readonly shop: string
  readonly role: ShopRole
  readonly can: CapabilitySet
  /** Those of a site engineer. */
  readonly projects: readonly string[]
}

/** A request by a member to his business. A query has `filters` and no document. */
export type Question = {
  readonly member: Member
  readonly id?: string
  readonly before?: Fields
  readonly after?: Fields
  readonly filters?: readonly { readonly field: string; readonly operator: string; readonly value: unknown }[]
  /** The server's own, at a write. */
  readonly time?: unknown
  /** Gives another document by its path, as it was before the write. */
  readonly read: (path: string) => Fields | undefined
}

export type Condition = (question: Question) => boolean

/** Who may do what with the documents of one collection. */
export type Access = { readonly [Operation in 'read' | 'create' | 'update' | 'delete']: Condition }

export const anyMember: Condition = () => true

export const nobody: Condition = () => false

export function anyOf(...conditions: Condition[]): Condition {
  return (question) => conditions.some((holds) => holds(question))
}

export function allOf(...conditions: Condition[]): Condition {
  return (question) => conditions.every((holds) => holds(question))
}

/** The member has one of these capabilities. */
export function can(...capabilities: Capability[]): Condition {
  return ({ member }) => capabilities.some((name) => member.can[name])
}

/** Every role but the site engineer has this capability, and no grant moves it. */
export const office = can('closeAccounts')

export const onSite = can('siteWork')

export const officeOrSite = (condition: Condition) => anyOf(office, allOf(onSite, condition))

/** The field holds the member's uid. */
export function namesHim(field: string): Condition {
  return (question) => fieldIsAmong(question, field, [question.member.uid])
}

export const onHisProject: Condition = (question) =>
  fieldIsAmong(question, 'projectId', question.member.projects)

/**
 * A document passes as it is and as it would be, so that none is moved into or out of somebody's reach.
 * One that is not there passes too: reading or deleting it shows and changes nothing.
 */
function fieldIsAmong(
  { filters, before, after }: Question,
  field: string,
  values: readonly unknown[],
): boolean {
  if (!filters) return [before, after].every((side) => !side || values.includes(side[field]))
  return filters.some(
    (filter) => filter.field === field && filter.operator === '==' && values.includes(filter.value),
  )
}

/** The write leaves these plain fields as they are. */
export function keeps(...fields: string[]): Condition {
  return ({ before, after }) => fields.every((field) => before?.[field] === after?.[field])
}

/**
 * Nobody writes in another's name: a record's author is the writer, or stays who he was. Whoever puts back what
 * another had made leaves that author his name, and signs as the last writer.
 */
export const signsHimself: Condition = ({ member: { uid }, before, after }) => {
  const author = after?.createdBy ?? uid
  return author === uid || (before ? author === before.createdBy : after?.updatedBy === uid)
}

/** The author stays who he was. A record without one may get the writer. */
export const keepsAuthor: Condition = ({ member: { uid }, before, after }) => {
  const [was, is] = [before?.createdBy ?? undefined, after?.createdBy ?? undefined]
  return is === was || (was === undefined && is === uid)
}

/** The stored document has this value. */
export function stored(field: string, value: string): Condition {
  return ({ before }) => before?.[field] === value
}

/** The written document has this value; `undefined` asks that it has none. */
export function written(field: string, value: string | undefined): Condition {
  return ({ after }) => after?.[field] === value
}

/** What a site engineer may read of a collection: all of it, or what has him or a project of his in one of these fields. */
export type SiteReach = 'all' | readonly ('id' | 'projectId' | 'custodyHolder' | 'holderUid' | 'createdBy')[]

export function readOnSite(reach: SiteReach): Condition {
  if (reach === 'all') return onSite
  return allOf(
    onSite,
    anyOf(
      ...reach.map((field) => {
        if (field === 'id')
          return ({ member, id }: Question) => id !== undefined && member.projects.includes(id)
        return field === 'projectId' ? onHisProject : namesHim(field)
      }),
    ),
  )
}
