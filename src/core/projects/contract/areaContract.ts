/**
 * The three ways of pricing a project, and all of the third: a price for each square metre,
 * billed by claims for the area done. Areas are kept to three decimal places and shown with two.
 */

import { FUNDING_OPTIONS, fundingLabel, isClientFunded } from '@/core/projects/fund/fundTerms'
import { progressPct } from '@/core/projects/percents'
import { ofProject, type Project } from '@/core/projects/project'
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import { type InvoiceLine, type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { formatMoney, lineTotal, type MoneyAmount, roundShare } from '@/core/values/money'
import { formatNumber, isFiniteNumber, isPositive, roundTo, sumOf } from '@/core/values/numbers'

export const AREA_UNIT = 'م²'

const BY_AREA = {
  value: 'area',
  label: 'بالمتر',
  hint: 'سعر للمتر المربع، وتفوتر بمستخلصات بالمساحة المنجزة',
} as const

export const CONTRACT_MODES = [...FUNDING_OPTIONS, BY_AREA] as const

export type ContractMode = (typeof CONTRACT_MODES)[number]['value']

/** The contracted square metres, and the price of one. Both are above 0. */
export type AreaTerms = { readonly total: number; readonly rate: MoneyAmount }

/** Area and amount are negative for a return. */
export type AreaClaim = {
  readonly invoiceId: RecordId
  readonly date: IsoDay
  readonly number: string
  readonly area: number
  readonly amount: MoneyAmount
}

export type AreaFigures = AreaTerms & {
  readonly value: MoneyAmount
  /** Billed so far, less returns. */
  readonly done: number
  readonly doneValue: MoneyAmount
  readonly left: number
  readonly leftValue: MoneyAmount
  readonly pct: number
  /** Oldest first. */
  readonly claims: readonly AreaClaim[]
}

type Priced = Pick<Project, 'funding' | 'area'> | null | undefined

/** Sums of fractions may pass the total by a hair that is no area. */
const AREA_TOLERANCE = 1e-9

const roundArea = (area: number) => roundTo(area, 3)

/** A project is in the area mode even while its figures are incomplete. */
export function contractMode(project?: Priced): ContractMode {
  if (isClientFunded(project)) return 'client'
  return project?.area ? 'area' : 'fixed'
}

export function contractModeLabel(mode: string | undefined): string {
  return mode === BY_AREA.value ? BY_AREA.label : fundingLabel(mode)
}

export function areaTermsProblem({ total, rate }: Partial<AreaTerms>): string | null {
  if (!isPositive(total)) return 'اكتب المساحة المتعاقد عليها بالمتر المربع.'
  return isPositive(rate) ? null : 'اكتب سعر المتر المربع.'
}

export function areaTerms(project?: Priced): AreaTerms | null {
  if (!project?.area || isClientFunded(project) || areaTermsProblem(project.area)) return null
  return { total: project.area.total, rate: project.area.rate }
}

export function isAreaContract(project?: Priced): boolean {
  return areaTerms(project) !== null
}

export function areaValue({ total, rate }: AreaTerms, decimals = 3): MoneyAmount {
  return roundShare(total * rate, decimals)
}

export function areaLines(document: Pick<InvoiceRecord, 'items'>): InvoiceLine[] {
  return document.items.filter(({ area }) => area)
}

function claimsOn(document: InvoiceRecord, decimals: number): AreaClaim[] {
  const lines = areaLines(document)
  if (lines.length === 0 || !isLedgerDoc(document)) return []

  const { id: invoiceId, date, number, type } = document
  const signedQty = ({ qty }: InvoiceLine) => (isFiniteNumber(qty) ? qty : 0) * (type === 'return' ? -1 : 1)
  const amount = sumOf(lines, (line) => lineTotal(line.unitPrice, signedQty(line), decimals))
  return [{ invoiceId, date, number, area: sumOf(lines, signedQty), amount }]
}

export function areaFigures(
  project: Pick<Project, 'id' | 'funding' | 'area'>,
  invoices: Rows<InvoiceRecord>,
  decimals = 3,
): AreaFigures | null {
  const terms = areaTerms(project)
  if (!terms) return null

  const claims = ofProject(invoices, project.id)
    .flatMap((document) => claimsOn(document, decimals))
    .sort((a, b) => compareText(a.date, b.date) || compareText(a.invoiceId, b.invoiceId))
  const done = roundArea(sumOf(claims, ({ area }) => area))
  const left = Math.max(0, roundArea(terms.total - done))
  return {
    ...terms,
    value: areaValue(terms, decimals),
    done,
    doneValue: sumOf(claims, ({ amount }) => amount),
    left,
    leftValue: areaValue({ total: left, rate: terms.rate }, decimals),
    pct: progressPct(done, terms.total),
    claims,
  }
}

/** The area to claim now: as typed since the last claim, or else what a measurement to date adds. */
export function claimArea(
  { area, toDate }: { readonly area?: number; readonly toDate?: number },
  figures: Pick<AreaFigures, 'done'>,
): number | null {
  if (isPositive(area)) return roundArea(area)
  const added = isPositive(toDate) ? roundArea(toDate - figures.done) : 0
  return added > 0 ? added : null
}

export function areaNumber(area: number): string {
  return formatNumber(roundTo(area, 2), 2)
}

export function formatArea(area: number): string {
  return `${areaNumber(area)} ${AREA_UNIT}`
}

/** The line of a claim. Its name says from where to where, so the client can check it on the site. */
export function areaClaimItem(
  qty: number,
  { done, rate }: Pick<AreaFigures, 'done' | 'rate'>,
  workName?: string,
): InvoiceLine {
  const work = cleanText(workName) ?? 'أعمال منجزة بالمتر المربع'
  const name = `${work} (من ${areaNumber(roundArea(done))} إلى ${formatArea(roundArea(done + qty))})`
  return { name, qty, unitPrice: rate, costAtSale: 0, unit: AREA_UNIT, area: true }
}

export function areaClaimGross(qty: number, rate: MoneyAmount, decimals = 3): MoneyAmount {
  return lineTotal(rate, qty, decimals)
}

/** It only warns: work often grows past its contract. */
export function areaClaimWarning(
  qty: number,
  { done, total }: Pick<AreaFigures, 'done' | 'total'>,
): string | null {
  const after = done + qty
  if (after <= total + AREA_TOLERANCE) return null
  return `المنجز يصبح ${formatArea(after)}، أكثر من المساحة المتعاقد عليها (${formatArea(total)}).`
}

export function areaSummaryLine({ done, total, pct, doneValue, value }: AreaFigures, decimals = 3): string {
  const areas = `المنجز ${formatArea(done)} من ${formatArea(total)} (${pct}%)`
  return `${areas} · فُوتر ${formatMoney(doneValue, decimals)} من ${formatMoney(value, decimals)}`
}
