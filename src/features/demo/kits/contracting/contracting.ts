/**
 * The demo of a building contractor: a villa billed by claims, a house built with its owner's money, a job by the square
 * metre, and what goes on at the sites.
 */
import type { Books } from '@/core/books'
import type { Cheque } from '@/core/money/cheques'
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import { EQUIPMENT_CATEGORY } from '@/core/projects/machines/equipment'
import { EQUIPMENT_FUEL_CATEGORY, EQUIPMENT_SERVICE_CATEGORY } from '@/core/projects/machines/machineCosts'
import { custodyMethodDef } from '@/core/projects/site/custody'
import { SUBCONTRACT_CATEGORY } from '@/core/projects/subcontracts/subcontracts'
import type { Employee } from '@/core/staff/employee'
import { isoDay } from '@/core/values/days'
import type { DemoKit } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { closingOf } from '@/features/demo/toolbox/closingOf'
import { type DayFrom, dayFrom } from '@/features/demo/toolbox/dayFrom'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { staffPay } from '@/features/demo/toolbox/staffPay'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import { suggestedCategories } from '@/features/demo/toolbox/suggestedCategories'
import { DEMO_ACCOUNTANT } from '@/store/demo/demoTeam'
import { ADVANCE, billProjects } from './billing'
import { contractingBook, HOUSE, VILLA } from './contractingBook'
import {
  AREA,
  clientsOn,
  custodiesOn,
  projectsOn,
  subcontractsOn,
  suppliersOn,
  termsOn,
  tranchesOn,
} from './contracts'
import { issueStatement } from './fundStatement'
import { buy, catalogAfter } from './materials'
import { writeDiary } from './siteDiary'
import { labourOn, machineWork } from './siteWork'
import { officeExpenses, useCustodies, useSubcontractors } from './spending'

export const contractingDemo: DemoKit = (base) => {
  const today = isoDay()
  const day = dayFrom(today)
  const customers = clientsOn(day)
  const suppliers = suppliersOn(day)
  const projects = projectsOn(customers, day)
  const subcontracts = subcontractsOn(suppliers, day)
  const staffCustodies = custodiesOn(day)
  const labour = labourOn(projects, today, day)
  const machines = machineWork(projects, day)

  const book = contractingBook({ customers, suppliers, projects }, d(ADVANCE))
  const purchases = buy(book, day)
  billProjects(book, day)
  useSubcontractors(book, subcontracts, day)
  useCustodies(book, staffCustodies, day)
  writeDiary(book, day)

  const { written } = book
  written.entries.push(...machines.entries)
  written.expenses.push(...officeExpenses(day), ...labour.expenses, ...machines.expenses)
  const people = staffOf(base.employees)
  const payroll = payrollOf(people, day)
  const categories = [
    ...suggestedCategories(),
    ...[SUBCONTRACT_CATEGORY, EQUIPMENT_CATEGORY, EQUIPMENT_FUEL_CATEGORY, EQUIPMENT_SERVICE_CATEGORY].map(
      ({ id, name }) => ({ id, name, kind: 'expense' as const }),
    ),
  ]
  const books = {
    ...written,
    customers,
    suppliers,
    projects,
    contracts: termsOn(day),
    tranches: tranchesOn(day),
    subcontracts,
    staffCustodies,
    purchases,
    categories,
    workers: labour.workers,
    labourDays: labour.labourDays,
    equipment: machines.equipment,
    equipmentDays: machines.equipmentDays,
    employees: people,
    payroll,
  } satisfies Books
  const statement = issueStatement(book, books, {
    project: rowIn(projects, HOUSE),
    date: day(-33),
    number: 104,
  })

  const { paymentMethods = DEFAULT_PAYMENT_METHODS } = base.settings
  return {
    ...base,
    ...books,
    fundStatements: [statement],
    catalog: catalogAfter(written.stockMoves, day),
    cheques: chequesOn(day),
    closings: [closingOf(rowIn(customers, 'c-area'), written.invoices, day(-40))],
    shifts: [],
    manualEntries: [],
    settlements: [],
    voids: [],
    recurring: [],
    trail: [],
    expenseSchedules: [],
    settings: {
      ...base.settings,
      paymentMethods: [...paymentMethods, ...staffCustodies.map(custodyMethodDef)],
      businessType: 'contracting',
      merchantName: 'شركة البنيان للمقاولات',
      merchantPhone: '0910000700',
      merchantCity: 'طرابلس',
      merchantAddress: 'طريق الشط، طرابلس',
      nextNumber: 108,
      nextReceiptNumber: 9,
      nextPayoutNumber: Math.max(0, ...written.transfers.map(({ payoutNumber = 0 }) => payoutNumber)) + 1,
      nextClosingNumber: 2,
      nextPurchaseNumber: purchases.length + 1,
      nextEntryNumber: 1,
    },
  }
}

/** The base ledger's first two, in other jobs. */
function staffOf([first, second]: readonly Employee[] = []): Employee[] {
  if (!first || !second) return []
  return [
    { ...first, name: 'طارق الزنتاني', title: 'مهندس موقع', salary: d(2800) },
    { ...second, name: `${DEMO_ACCOUNTANT.name} بن زيد`, title: 'محاسبة', salary: d(1600) },
  ]
}

function payrollOf([engineer, accountant]: readonly Employee[], day: DayFrom) {
  if (!engineer || !accountant) return []
  const salary = { kind: 'salary', date: day(-13), methodId: 'bank', memo: 'راتب الشهر الماضي' } as const
  const advance = { kind: 'advance', date: day(-5), methodId: 'cash', memo: 'سلفة' } as const
  return [
    staffPay(engineer, { id: 'pay-engineer', amount: 2800, projectId: VILLA, ...salary }),
    staffPay(accountant, { id: 'pay-accountant', amount: 1600, ...salary }),
    staffPay(accountant, { id: 'adv-accountant', amount: 300, hour: 12, ...advance }),
  ]
}

function chequesOn(day: DayFrom): Cheque[] {
  const row = (cheque: Omit<Cheque, 'createdAt' | 'status'>): Cheque => {
    return { ...cheque, status: 'pending', createdAt: at(cheque.date, 11), ...OFFICE }
  }
  return [
    row({
      id: 'ch-1',
      kind: 'received',
      number: '0077120',
      bank: 'مصرف المدينة',
      amount: d(15_000),
      date: day(-8),
      dueDate: day(9),
      partyType: 'customer',
      partyId: 'c-area',
      partyName: 'شركة النماء العقارية',
      projectId: AREA,
      memo: 'من المستخلص الثاني',
    }),
    row({
      id: 'ch-2',
      kind: 'issued',
      number: '0001188',
      bank: 'مصرف الواحة',
      amount: d(7000),
      date: day(-14),
      dueDate: day(5),
      partyType: 'supplier',
      partyId: 's-cement',
      partyName: 'مؤسسة البركة لمواد البناء',
    }),
  ]
}
