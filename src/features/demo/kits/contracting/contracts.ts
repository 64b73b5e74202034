/** Whom the demo contractor builds for and with, and on which terms. Everybody is invented. */
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import { areaValue } from '@/core/projects/contract/areaContract'
import type { ContractTerms } from '@/core/projects/contract/contract'
import type { Tranche } from '@/core/projects/contract/tranches'
import type { Project } from '@/core/projects/project'
import { custodyMethodId, type StaffCustody } from '@/core/projects/site/custody'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { d } from '@/features/demo/toolbox/amounts'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import { DEMO_UID } from '@/store/demo/demoMode'
import { ENGINEER_NAME, HOUSE, RECOVERY_PCT, RETENTION_PCT, VILLA } from './contractingBook'

export const AREA = 'pj-area'
export const SITE2 = 'pj-site2'

const AREA_TERMS = { total: 1500, rate: d(95) } as const

const written = (date: IsoDay, hour?: number) => ({ createdAt: at(date, hour), ...OFFICE })

export function clientsOn(day: DayFrom): CustomerRecord[] {
  return [
    { id: 'c-villa', name: 'خالد السويحلي', phone: '0910000701', city: 'طرابلس', ...written(day(-90)) },
    { id: 'c-house', name: 'فاطمة بن غربال', phone: '0920000702', city: 'طرابلس', ...written(day(-74)) },
    {
      id: 'c-area',
      name: 'شركة النماء العقارية',
      phone: '0910000703',
      city: 'طرابلس',
      paymentTermsDays: 15,
      ...written(day(-62)),
    },
  ]
}

export function suppliersOn(day: DayFrom): SupplierRecord[] {
  const row = (id: RecordId, name: string, place: number, fields: Partial<SupplierRecord> = {}) => {
    return { id, name, phone: `0910000${710 + place}`, city: 'طرابلس', ...fields, ...written(day(-88)) }
  }
  return [
    row('s-cement', 'مؤسسة البركة لمواد البناء', 1, { billKind: 'goods', paymentTermsDays: 30 }),
    row('s-steel', 'شركة الصلب الليبي للتوزيع', 2, {
      billKind: 'goods',
      city: 'مصراتة',
      paymentTermsDays: 30,
    }),
    row('s-electric', 'ورشة النور للكهرباء', 3),
    row('s-sealing', 'مؤسسة العزل الحديث', 4),
    row('s-lift', 'شركة الرافعة للمعدات', 5),
  ]
}

export function projectsOn(customers: readonly CustomerRecord[], day: DayFrom): Project[] {
  const row = (
    project: Pick<Project, 'id' | 'customerId' | 'name'> & Partial<Project>,
    start: number,
    end: number,
  ): Project => ({
    customerName: rowIn(customers, project.customerId).name,
    startOn: day(start),
    endOn: day(end),
    status: 'active',
    funding: 'fixed',
    openedAt: day(start),
    ...project,
    ...written(day(start)),
  })
  return [
    row(
      {
        id: VILLA,
        customerId: 'c-villa',
        name: 'فيلا حي الأندلس',
        site: 'حي الأندلس، طرابلس',
        contractValue: d(180_000),
      },
      -85,
      95,
    ),
    row(
      {
        id: HOUSE,
        customerId: 'c-house',
        name: 'بيت عين زارة',
        site: 'عين زارة، طرابلس',
        contractValue: d(120_000),
        funding: 'client',
        notes: 'العميلة تدفع المال على دفعات، ولنا 10% على ما يُصرف.',
      },
      -72,
      140,
    ),
    row(
      {
        id: AREA,
        customerId: 'c-area',
        name: 'تشطيب مجمع النماء',
        site: 'طريق المطار، طرابلس',
        area: AREA_TERMS,
        contractValue: areaValue(AREA_TERMS),
      },
      -48,
      60,
    ),
    row(
      {
        id: SITE2,
        customerId: 'c-area',
        name: 'سور ومخازن سوق الجمعة',
        site: 'سوق الجمعة، طرابلس',
        contractValue: d(60_000),
      },
      -55,
      35,
    ),
  ]
}

export function termsOn(day: DayFrom): ContractTerms[] {
  return [
    {
      id: VILLA,
      retentionPct: RETENTION_PCT,
      advance: { pct: 10 },
      recoveryPct: RECOVERY_PCT,
      budget: {
        materials: d(62_000),
        labour: d(36_000),
        subcontract: d(28_000),
        equipment: d(9000),
        other: d(9000),
      },
      ...written(day(-85)),
    },
    { id: HOUSE, earn: 'pct', feePct: 10, lowPct: 20, ...written(day(-72)) },
  ]
}

export function tranchesOn(day: DayFrom): Tranche[] {
  const planned = { projectId: SITE2, ...written(day(-55)) }
  return [
    {
      id: 'tr-villa',
      projectId: VILLA,
      label: 'دفعة مقدمة',
      pct: 10,
      dueOn: day(-84),
      advance: true,
      collectedOn: day(-84),
      ...written(day(-85)),
    },
    { id: 'tr-2a', label: 'بعد صب الأساسات', pct: 30, dueOn: day(-50), invoiceId: 'inv-102', ...planned },
    { id: 'tr-2b', label: 'بعد بناء السور', pct: 25, dueOn: day(-16), invoiceId: 'inv-105', ...planned },
    { id: 'tr-2c', label: 'بعد سقف المخازن', pct: 25, dueOn: day(6), ...planned },
    { id: 'tr-2d', label: 'عند التسليم', pct: 20, dueOn: day(35), ...planned },
  ]
}

export function subcontractsOn(suppliers: readonly SupplierRecord[], day: DayFrom): Subcontract[] {
  const row = (
    contract: Pick<Subcontract, 'id' | 'supplierId' | 'scope' | 'value'> & Partial<Subcontract>,
    start: number,
    end: number,
  ): Subcontract => ({
    projectId: VILLA,
    supplierName: rowIn(suppliers, contract.supplierId).name,
    startOn: day(start),
    endOn: day(end),
    status: 'active',
    ...contract,
    ...written(day(start)),
  })
  return [
    row(
      {
        id: 'sc-electric',
        supplierId: 's-electric',
        scope: 'التأسيس الكهربائي',
        value: d(16_000),
        retentionPct: 5,
        advance: { pct: 10 },
      },
      -46,
      40,
    ),
    row(
      { id: 'sc-sealing', supplierId: 's-sealing', scope: 'عزل الأساسات والأسطح', value: d(9500) },
      -43,
      30,
    ),
  ]
}

export function custodiesOn(day: DayFrom): StaffCustody[] {
  const row = (
    id: RecordId,
    openedAt: IsoDay,
    holder: Omit<StaffCustody, 'id' | 'methodId' | 'openedAt'>,
  ) => ({
    id,
    methodId: custodyMethodId(id),
    openedAt,
    ...holder,
    ...written(openedAt),
  })
  return [
    row('cu-engineer', day(-30), {
      holderName: ENGINEER_NAME,
      holderUid: DEMO_UID,
      title: 'مهندس موقع',
      limit: d(8000),
    }),
    row('cu-buyer', day(-20), { holderName: 'منصور الورشفاني', title: 'مسؤول المشتريات' }),
  ]
}
