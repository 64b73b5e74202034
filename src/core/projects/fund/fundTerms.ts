/**
 * The terms of a client fund: the client hands money over, the contractor spends it for him,
 * and these say how the contractor earns by that and who bears which cost.
 */

import type { ContractTerms } from '@/core/projects/contract/contract'
import type { CostKind } from '@/core/projects/costKinds'
import { formatPercent } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import { type MoneyAmount, percentOf } from '@/core/values/money'
import { clamp, isFiniteNumber, isPositive, unsignedZero } from '@/core/values/numbers'

export const FUNDING_OPTIONS = [
  {
    value: 'client',
    label: 'عهدة من العميل',
    hint: 'العميل يسلّمك المال دفعات، تصرف منه على المشروع وتريه ما صرفت',
  },
  { value: 'fixed', label: 'سعر مقطوع', hint: 'سعر متفق عليه، تفوتره بدفعات أو مستخلصات' },
] as const

const AT_COST = { value: 'none', label: 'بدون أتعاب', hint: 'بالتكلفة فقط، مثل بيت العائلة' } as const

export const EARN_OPTIONS = [
  { value: 'pct', label: 'نسبة على المصروفات', hint: 'مثل 10% على كل ما يُصرف' },
  { value: 'fee', label: 'أتعاب ثابتة', hint: 'مبلغ متفق عليه للعمل كله، يُفوتر على أجزاء أو في النهاية' },
  { value: 'both', label: 'النسبة والأتعاب معًا', hint: 'نسبة على المصروفات، وأتعاب ثابتة فوقها' },
  { value: 'price', label: 'الأرباح ضمن السعر', hint: 'العهدة دفعات من سعر متفق عليه، والربح ما يبقى منه' },
  AT_COST,
] as const

export const FEE_WHEN_OPTIONS = [
  { value: 'each', label: 'جزء مع كل كشف' },
  { value: 'end', label: 'كلها في الكشف الأخير' },
] as const

export const COST_BEARER_OPTIONS = [
  { value: 'client', label: 'على العميل', hint: 'تُخصم من العهدة وتظهر في كشف العهدة' },
  { value: 'contractor', label: 'من نسبة الشركة', hint: 'لا تظهر في كشف العميل، وتُخصم من أتعابك' },
] as const

export type Funding = (typeof FUNDING_OPTIONS)[number]['value']
export type FundEarning = (typeof EARN_OPTIONS)[number]['value']
export type CostBearer = (typeof COST_BEARER_OPTIONS)[number]['value']

export const DEFAULT_LOW_PCT = 20

export const NO_AGREED_PRICE = 'اكتب السعر المتفق عليه في ملف المشروع أولًا.'

/** A figure that the way of earning does not use is 0, so the arithmetic never has to ask for the way. */
export type FundTerms = {
  readonly earn: FundEarning
  /** Earned on what is spent. */
  readonly feePct: number
  /** The fixed fee for the whole work, and when it is billed. */
  readonly fee: MoneyAmount
  readonly feeWhen: (typeof FEE_WHEN_OPTIONS)[number]['value']
  /** The fund is low under this percent of its last batch. */
  readonly lowPct: number
  /** The agreed price, of which the contractor keeps what is not spent. */
  readonly price: MoneyAmount
  readonly labourOn: CostBearer
  readonly materialsOn: CostBearer
}

type StoredTerms = Pick<
  ContractTerms,
  'earn' | 'feePct' | 'fee' | 'feeWhen' | 'lowPct' | 'labourOn' | 'materialsOn'
>
type Bearers = Pick<ContractTerms, 'labourOn' | 'materialsOn'>
type Funded = Pick<Project, 'funding'> | null | undefined
type Valued = Pick<Project, 'contractValue'>

export function projectFunding(project?: Funded): Funding {
  return project?.funding === 'client' ? 'client' : 'fixed'
}

export function isClientFunded(project?: Funded): boolean {
  return projectFunding(project) === 'client'
}

export function fundingLabel(funding: string | undefined): string {
  return (FUNDING_OPTIONS.find(({ value }) => value === funding) ?? FUNDING_OPTIONS[1]).label
}

const earnOption = (earn: string | undefined) => EARN_OPTIONS.find(({ value }) => value === earn) ?? AT_COST

export function earnLabel(earn: string | undefined): string {
  return earnOption(earn).label
}

const bearerOption = (bearer: string | undefined) =>
  COST_BEARER_OPTIONS.find(({ value }) => value === bearer) ?? COST_BEARER_OPTIONS[0]

export function costBearerLabel(bearer: string | undefined): string {
  return bearerOption(bearer).label
}

export const earnsPercent = (earn: FundEarning | undefined) => earn === 'pct' || earn === 'both'
export const earnsFixedFee = (earn: FundEarning | undefined) => earn === 'fee' || earn === 'both'
const asPercent = (stored: number | undefined) => (isFiniteNumber(stored) ? clamp(stored, 0, 100) : 0)

export function fundTerms(stored: StoredTerms | null | undefined, project: Valued): FundTerms {
  const earn = earnOption(stored?.earn).value
  const lowPct = stored?.lowPct
  return {
    earn,
    feePct: earnsPercent(earn) ? asPercent(stored?.feePct) : 0,
    fee: earnsFixedFee(earn) ? Math.max(0, stored?.fee ?? 0) : 0,
    feeWhen: stored?.feeWhen === 'end' ? 'end' : 'each',
    lowPct: typeof lowPct !== 'number' || lowPct < 0 ? DEFAULT_LOW_PCT : asPercent(lowPct),
    price: earn === 'price' ? Math.max(0, project.contractValue ?? 0) : 0,
    labourOn: bearerOption(stored?.labourOn).value,
    materialsOn: bearerOption(stored?.materialsOn).value,
  }
}

/** What does not draw on the fund the contractor pays out of his fee, and the client never sees it. */
export function drawsOnFund(kind: CostKind, terms: Pick<FundTerms, 'labourOn' | 'materialsOn'>): boolean {
  if (kind === 'labour') return terms.labourOn !== 'contractor'
  return kind !== 'materials' || terms.materialsOn !== 'contractor'
}

/** The percent fee of an amount. It is rounded by its size, so a reversal gives back exactly what was billed. */
export function pctOn(amount: MoneyAmount, pct: number, decimals: number): MoneyAmount {
  return unsignedZero(Math.sign(amount) * percentOf(Math.abs(amount), pct, decimals))
}

export function feeLineName(terms: Pick<FundTerms, 'feePct'>): string {
  return `أتعاب ${formatPercent(terms.feePct)}% على المصروفات`
}

/** What a statement calls the fee that it bills; empty when it bills none. */
export function feeLabelOf(
  terms: Pick<FundTerms, 'feePct'>,
  pctFee: MoneyAmount,
  feePart: MoneyAmount,
): string {
  return [pctFee !== 0 && feeLineName(terms), feePart !== 0 && 'أتعاب ثابتة'].filter(Boolean).join(' و')
}

/** Of what was left of an agreed price, or was spent past it. */
export function marginLabel(margin: MoneyAmount): string {
  return margin > 0 ? 'باقي السعر المتفق عليه' : 'يخصم: ما زاد على السعر المتفق عليه'
}

/** A form keeps the figures of the other ways too, out of sight: they are no reason to refuse. */
export function fundTermsProblem(
  { earn, feePct = 0, fee = 0, lowPct = 0 }: StoredTerms,
  project: Valued,
): string | null {
  if (earnsPercent(earn) && !(feePct > 0)) return 'اكتب النسبة على المصروفات، مثل 10.'
  if (earnsPercent(earn) && feePct > 100) return 'النسبة لا تزيد على 100%.'
  if (earnsFixedFee(earn) && !isPositive(fee)) return 'اكتب مبلغ الأتعاب الثابتة.'
  if (earn === 'price' && !isPositive(project.contractValue)) return NO_AGREED_PRICE
  return lowPct > 100 ? 'نسبة التنبيه لا تزيد على 100%.' : null
}

/** The terms as they are stored. A key without a value clears what stands there; a bearer that is not named stays. */
export function storedFundTerms(typed: StoredTerms): StoredTerms {
  const { earn = 'none', feePct, fee, feeWhen = 'each', lowPct } = typed
  const contractorsOnly = (bearer: CostBearer | undefined) => (bearer === 'contractor' ? bearer : undefined)
  return {
    earn,
    feePct: earnsPercent(earn) ? feePct : undefined,
    fee: earnsFixedFee(earn) ? fee : undefined,
    feeWhen: earnsFixedFee(earn) ? feeWhen : undefined,
    lowPct: isFiniteNumber(lowPct) && lowPct >= 0 ? lowPct : undefined,
    ...('labourOn' in typed && { labourOn: contractorsOnly(typed.labourOn) }),
    ...('materialsOn' in typed && { materialsOn: contractorsOnly(typed.materialsOn) }),
  }
}

/** Once a statement is billed, another bearer would turn its lines into corrections. */
export function costBearerProblem(
  stored: Bearers | null | undefined,
  change: Bearers,
  hasInvoicedStatement: boolean,
): string | null {
  if (!hasInvoicedStatement) return null
  const changes = (cost: keyof Bearers) =>
    cost in change && bearerOption(change[cost]) !== bearerOption(stored?.[cost])
  if (changes('labourOn')) return 'لا تتغير «أجور العمالة على» بعد أول كشف عهدة.'
  return changes('materialsOn') ? 'لا تتغير «مصروفات المواد على» بعد أول كشف عهدة.' : null
}

export function profitHint(project?: Funded): string {
  return isClientFunded(project)
    ? 'أتعابك: ما فوترته في كشوف العهدة، ونسبتك على ما صُرف ولم يُكشف بعد'
    : 'ما فُوتر بدون الضريبة، ناقص ما صُرف عليه حتى الآن'
}
