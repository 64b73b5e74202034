/** Views that live on: built anew with an id, kept by somebody, taken again later, made whole for paper. */
import type { ReportDigest, ReportView } from '@/core/reports/reportView'
import { VIEW_LIMITS, type ViewInput, type ViewSpec } from '@/core/reports/viewSpec'
import { isRefusal, type Refusal, type Report, type ReportContext } from '@/features/reports/kit'
import { buildReport } from '@/features/reports/registry'
import type { CustomView } from './customView'
import { asText, isUnset, type Loose, looseMap } from './readSpec'
import { runView, type ViewInputs } from './runView'

export type SavedView = {
  readonly id: string
  readonly title: string
  readonly spec: unknown
  /** In milliseconds. */
  readonly usedAt?: number
  /** Published for everybody. */
  readonly shared?: boolean
  readonly description?: string
}

export type ViewContext = ReportContext & { readonly views?: readonly SavedView[] }

/** Whether the user sees the view, or the assistant's model only reads it. */
type Use = 'show' | 'answer' | 'both'

type Taken = { readonly view: CustomView; readonly digest: ReportDigest; readonly use: Use }

const usageOf = ({ use }: Loose): Use => (use === 'answer' || use === 'both' ? use : 'show')

/** "v" and five letters or digits. Whoever saves it sees to it that it is new. */
export function viewId(random = Math.random()): string {
  return `v${random.toString(36).slice(2, 7).padEnd(5, '0')}`
}

export function buildView(
  given: unknown,
  context: ReportContext,
): (Taken & { readonly replaces?: string }) | Refusal {
  const built = runView(given, context)
  if ('error' in built) return built
  const args = looseMap(given)
  const replaces = typeof args.replaces_view_id === 'string' ? args.replaces_view_id.trim() : ''
  return {
    view: { ...built.view, id: viewId() },
    digest: built.digest,
    use: usageOf(args),
    ...(replaces && { replaces }),
  }
}

export function runSavedView(given: unknown, context: ViewContext): Taken | Refusal {
  const args = looseMap(given)
  const id = asText(args.id).trim()
  const saved = context.views?.find((view) => view.id === id)
  if (!saved) return { error: 'not_found', reason: unknownView(id, context.views) }

  const { period, from, to } = args
  const window = { period: period ?? null, from: from ?? null, to: to ?? null }
  const isMoved = [period, from, to].some((part) => !isUnset(part))
  const spec = { ...looseMap(saved.spec), ...(isMoved && window), title: saved.title }
  const built = runView(spec, context)
  return 'error' in built
    ? built
    : { view: { ...built.view, id: saved.id }, digest: built.digest, use: usageOf(args) }
}

function unknownView(id: string, views: readonly SavedView[] = []): string {
  const list = views.slice(0, VIEW_LIMITS.facts).map((view) => `${view.id}=${view.title}`)
  const known = list.length > 0 ? `The saved views: ${list.join('; ')}.` : 'This person has saved none.'
  return `No saved view has the id "${id}". ${known}`
}

const isCustom = (view: ReportView): view is CustomView => view.kind === 'custom' && 'spec' in view

/** A shown report once more, for the same days, and whole if asked: for paper and for workbooks. */
export function rebuildReport(
  view: ReportView,
  context: ReportContext,
  options: { readonly full?: boolean } = {},
): Report | Refusal {
  if (isCustom(view)) {
    const built = runView(view.spec, context, inputValues(view.inputs), options)
    if (isRefusal(built)) return built
    const { id, replaced } = view
    return { ...built, view: { ...built.view, ...(id && { id }), ...(replaced && { replaced }) } }
  }
  return view.args && view.kind !== 'custom'
    ? buildReport(view.args, context, options)
    : { error: 'not_rebuildable' }
}

/** What is kept of a shown view. A named period follows the calendar; chosen days stay. */
export function savedSpecOf(view: ReportView): ViewSpec | null {
  if (!isCustom(view)) return null
  const { spec, inputs = [] } = view
  const turned = new Map(inputs.map(({ id, value }) => [id, value]))
  return {
    ...spec,
    ...(spec.period && { from: null, to: null }),
    inputs: spec.inputs.map((input) => ({ ...input, value: turned.get(input.id) ?? input.value })),
  }
}

export function inputValues(inputs: readonly ViewInput[] = []): ViewInputs {
  return Object.fromEntries(inputs.map(({ id, value }) => [id, value]))
}

type ViewFact = Pick<SavedView, 'id' | 'title'> & { readonly shared?: true; readonly about?: string }

/** The saved views that the assistant's model is told of: the person's latest, then those of everybody. */
export function viewFacts(views: readonly SavedView[] = []): ViewFact[] {
  const shared = views.filter((view) => view.shared).slice(0, VIEW_LIMITS.sharedFacts)
  const own = views
    .filter((view) => !view.shared)
    .sort((a, b) => (b.usedAt ?? 0) - (a.usedAt ?? 0))
    .slice(0, VIEW_LIMITS.facts - shared.length)
  return [
    ...own.map(({ id, title }) => ({ id, title })),
    ...shared.map(({ id, title, description }) => ({
      id,
      title,
      shared: true as const,
      ...(description && { about: description }),
    })),
  ]
}
