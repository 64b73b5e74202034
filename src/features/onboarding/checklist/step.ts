/** A step that a new business takes first. It knows from the books whether it has been taken. */
import type { Href } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import type { CapabilitySet } from '@/core/team/capabilities'
import { gateFor } from '@/core/team/routeGates'

/** Where a tap on a step leads. */
export type StepTarget =
  | { readonly to: 'projectNew' }
  | { readonly to: 'project'; readonly projectId: RecordId }
  | {
      readonly to: 'invoiceNew'
      readonly projectId: RecordId
      readonly customerId: RecordId
      readonly customerName: string
    }
  | { readonly to: 'labour' | 'equipment'; readonly projectId?: RecordId }
  /** `web` is the same place in the web front. */
  | { readonly to: 'path'; readonly native: string; readonly web: string }

export type ChecklistStep = {
  readonly id: string
  readonly label: string
  /** Said under the label until the step is done. */
  readonly hint: string
  readonly done: boolean
  readonly go: StepTarget
}

export function path(native: string, web = native): StepTarget {
  return { to: 'path', native, web }
}

export function hrefOf(go: StepTarget): Href {
  switch (go.to) {
    case 'projectNew':
      return { pathname: '/project/new/[id]', params: { id: '_' } }
    case 'project':
      return { pathname: '/project/[id]', params: { id: go.projectId } }
    case 'invoiceNew': {
      const { customerId, customerName, projectId } = go
      return { pathname: '/new', params: { customerId, customerName, projectId } }
    }
    case 'labour':
    case 'equipment':
      return { pathname: `/${go.to}`, params: go.projectId ? { project: go.projectId } : {} }
    case 'path':
      return go.native as Href
  }
}

/** Whether this person finds the page open on which the step is taken. */
export function mayTake({ go }: ChecklistStep, capabilities: CapabilitySet): boolean {
  const href = hrefOf(go)
  const [path = ''] = (typeof href === 'string' ? href : href.pathname).split('?', 1)
  // Whoever sees no costs finds the form of a purchase locked, behind an open door.
  return !gateFor(path, capabilities) && (path !== '/purchase' || capabilities.seeCost)
}

/** One row of a checklist's table. It is offered unless `when` is false. */
type StepRow = ChecklistStep & { readonly when?: boolean }

export function offeredSteps(rows: readonly StepRow[]): ChecklistStep[] {
  return rows.filter(({ when = true }) => when).map(({ when: _, ...step }) => step)
}

export function checklistOpen(steps: readonly ChecklistStep[]): boolean {
  return steps.some(({ done }) => !done)
}
