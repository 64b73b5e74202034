/** The words in which the table of access rules is written: each is one question about one request. */
import type { Capability } from '@/core/team/capabilities'
import type { DocumentData } from '@/platform/database/types'
import type { Filter, ReadDocument } from '@/platform/local/database/accessRules'
import type { Member } from './member'

/** A request by a member to his business. A query has `filters` and no document. */
export type Question = {
  readonly member: Member
  readonly id?: string
  readonly before?: DocumentData
  readonly after?: DocumentData
  readonly filters?: readonly Filter[]
  readonly read: ReadDocument
}

export type Condition = (question: Question) => boolean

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

/** The stored document has this value. */
export function stored(field: string, value: string): Condition {
  return ({ before }) => before?.[field] === value
}

/** The written document has this value; `undefined` asks that it has none. */
export function written(field: string, value: string | undefined): Condition {
  return ({ after }) => after?.[field] === value
}
