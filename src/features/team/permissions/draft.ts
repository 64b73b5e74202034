/** One member's permissions while they are edited: what can be chosen, and what has changed. */
import { type CapabilitySet, capabilitiesFor, type Grants, grantsFor } from '@/core/team/capabilities'
import type { MemberJob, ShopMembership } from '@/core/team/membership'
import type { ModuleId } from '@/core/trade/modules'
import { REP_JOB_LABEL } from '@/core/wholesale/reps'

/** The empty text is "no job". */
export type JobChoice = MemberJob | ''

export type PermissionsDraft = { readonly flags: CapabilitySet; readonly job: JobChoice }

/** What is absent has not changed. */
export type PermissionChanges = { readonly grants?: Grants; readonly job?: JobChoice }

type JobOption = { readonly value: JobChoice; readonly label: string; readonly module?: ModuleId }

export const JOB_OPTIONS: readonly JobOption[] = [
  { value: '', label: 'بدون وظيفة' },
  { value: 'cashier', label: 'كاشير', module: 'menu' },
  { value: 'waiter', label: 'نادل', module: 'menu' },
  { value: 'kitchen', label: 'طبّاخ', module: 'menu' },
  { value: 'driver', label: 'سائق', module: 'menu' },
  { value: 'rep', label: REP_JOB_LABEL, module: 'salesReps' },
]

/** The job that he has stays among them when its module is off, or it could not be shown or taken away. */
export function jobOptionsFor({ job }: ShopMembership, modules: readonly ModuleId[]): JobOption[] {
  return JOB_OPTIONS.filter(({ value, module }) => !module || value === job || modules.includes(module))
}

export function draftOf({ role, grants, job }: ShopMembership): PermissionsDraft {
  return { flags: capabilitiesFor(role, grants), job: job ?? '' }
}

export function changesOf(member: ShopMembership, { flags, job }: PermissionsDraft): PermissionChanges {
  const stored = draftOf(member)
  const grants = grantsFor(member.role, flags)
  // Both come from `grantsFor`, so their keys stand in one order and neither holds an idle entry.
  const isSame = JSON.stringify(grants) === JSON.stringify(grantsFor(member.role, stored.flags))
  return { ...(!isSame && { grants }), ...(job !== stored.job && { job }) }
}
