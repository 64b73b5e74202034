/** A view that was taken: a report that carries how it was asked for. */
import type { ReportView } from '@/core/reports/reportView'
import type { ViewInput, ViewSpec } from '@/core/reports/viewSpec'

export type CustomView = ReportView & {
  readonly kind: 'custom'
  readonly id?: string
  /** With its days written down. */
  readonly spec: ViewSpec
  /** As the user has turned them. */
  readonly inputs?: readonly ViewInput[]
  /** Another view took its place in the conversation. */
  readonly replaced?: boolean
}
