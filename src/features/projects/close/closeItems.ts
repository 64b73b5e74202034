/** The projects of a closed period as one long list, of which only what is on screen is drawn. */
import type { CustodyRound } from '@/core/projects/close/custodyRounds'
import type { ProjectPeriod } from '@/core/projects/close/periodClose'
import type { FundCostLine } from '@/core/projects/fund/fundCostLines'

type Part =
  | { readonly kind: 'project'; readonly project: ProjectPeriod; readonly isDetailed: boolean }
  | { readonly kind: 'round'; readonly round: CustodyRound }
  | { readonly kind: 'cost'; readonly line: FundCostLine }

/** `isLast` is the last of its project. */
export type CloseItem = Part & { readonly key: string; readonly isLast: boolean }

function partsOf(project: ProjectPeriod): (Part & { readonly key: string })[] {
  if (project.rounds.length > 0)
    return project.rounds.map((round) => ({ kind: 'round', round, key: `round ${round.number}` }))
  return project.lines.map((line) => ({ kind: 'cost', line, key: line.key }))
}

/** In detail, a client's fund shows its rounds, and any other project what was spent on it. */
export function closeItems(projects: readonly ProjectPeriod[], isDetailed: boolean): CloseItem[] {
  return projects.flatMap((project) => {
    const parts = isDetailed ? partsOf(project) : []
    return [{ kind: 'project', project, isDetailed, key: '' } as const, ...parts].map((part, at) => ({
      ...part,
      key: `${project.projectId} ${part.key}`,
      isLast: at === parts.length,
    }))
  })
}
