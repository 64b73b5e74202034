/** A project: one piece of work for one customer, under which sales and costs are filed. */
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { WaAutoOverride } from '@/core/settings/notifications'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export const PROJECT_STATUS = [
  { value: 'active', label: 'جارٍ' },
  { value: 'paused', label: 'متوقف' },
  { value: 'done', label: 'مكتمل' },
] as const

export type ProjectStatus = (typeof PROJECT_STATUS)[number]['value']

export type Project = StoredRecord & {
  readonly customerId: RecordId
  /** As it stood at the last save. */
  readonly customerName: string
  readonly name: string
  readonly site?: string
  /** Under a client fund: the estimated cost, or the agreed price. */
  readonly contractValue?: MoneyAmount
  readonly startOn?: IsoDay
  /** The expected day of handover. */
  readonly endOn?: IsoDay
  /** Read it through `projectStatus`: older projects have none. */
  readonly status?: ProjectStatus
  readonly notes?: string
  /** "client": he hands money over in batches, to be spent for him. "fixed": a lump sum, or by area. */
  readonly funding?: 'client' | 'fixed'
  /** A contract by area: square metres, and the price of one. */
  readonly area?: { readonly total: number; readonly rate: MoneyAmount }
  readonly openedAt: IsoDay
  /** The day of its final invoice. */
  readonly closedAt?: IsoDay
  readonly waAuto?: WaAutoOverride
}

const statusRow = (status: string | undefined) => PROJECT_STATUS.find(({ value }) => value === status)

export function projectStatus(project: Pick<Project, 'status' | 'closedAt'>): ProjectStatus {
  return statusRow(project.status)?.value ?? (project.closedAt ? 'done' : 'active')
}

/** Also while it is paused: its days and costs go on being filed under it. */
export function isUnderWay(project: Pick<Project, 'status' | 'closedAt'>): boolean {
  return projectStatus(project) !== 'done'
}

export function projectStatusLabel(status: string | undefined): string {
  return (statusRow(status) ?? PROJECT_STATUS[0]).label
}

export const projectsByCustomer = groupedBy(({ customerId }: Project) => customerId)

type Filed = { readonly projectId?: RecordId }

const byProject = groupedBy((row: Filed) => row.projectId)

/**
 * The rows filed under a project, in their order. A list is grouped once,
 * so the figures of all projects together read it no more often than those of one.
 */
export function ofProject<Row extends Filed>(rows: Rows<Row>, projectId: RecordId): readonly Row[] {
  return (byProject(rows).get(projectId) ?? NO_ROWS) as readonly Row[]
}

/** The rows of a project, or all of them where none is named. */
export function withinProject<Row extends Filed>(rows: Rows<Row>, projectId?: RecordId): readonly Row[] {
  return projectId ? ofProject(rows, projectId) : (rows ?? NO_ROWS)
}
