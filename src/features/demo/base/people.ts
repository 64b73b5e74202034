/** Those whom the base ledger deals with: customers, suppliers and staff. All of them are invented. */
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { Employee } from '@/core/staff/employee'
import type { HrFile } from '@/core/staff/hrFile'
import { standardSchedule, type WorkSchedule } from '@/core/staff/workSchedules'
import { addMonths } from '@/core/values/days'
import { d } from '@/features/demo/toolbox/amounts'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import { ago } from './calendar'

/** Those who came out of the shop's old sheet. */
const IMPORTED = new Set(['c-5', 'c-6', 'c-8'])

export function customers(): CustomerRecord[] {
  // One object for all the imported customers, so they share a batch, a file and a time, the same
  // time at which every customer here was created.
  const imported = { batch: 'import-demo', at: at(ago(58), 9), file: 'زبائن المعرض.xlsx' }
  // The terms reach into the sales: a credit invoice falls due after paymentTermsDays, 45 days for
  // c-3, and after 30 for a customer who has none, such as c-2.
  const rows: CustomerRecord[] = [
    {
      id: 'c-1',
      name: 'شركة الأفق للمقاولات',
      phone: '0910000101',
      city: 'طرابلس',
      address: 'طريق المطار',
      group: 'مقاولون',
      paymentTermsDays: 30,
      creditLimit: d(60_000),
    },
    { id: 'c-2', name: 'سالم الورفلي', phone: '0920000102', city: 'طرابلس', address: 'حي الأندلس' },
    {
      id: 'c-3',
      name: 'فندق الواحة',
      phone: '0910000103',
      city: 'مصراتة',
      group: 'فنادق ومكاتب',
      paymentTermsDays: 45,
      creditLimit: d(80_000),
    },
    { id: 'c-4', name: 'منى الترهوني', phone: '0940000104', city: 'طرابلس', address: 'قرقارش' },
    { id: 'c-5', name: 'مكتب البيان الهندسي', phone: '0910000105', group: 'فنادق ومكاتب' },
    { id: 'c-6', name: 'عبد الرحمن المصراتي', phone: '0920000106', city: 'مصراتة' },
    { id: 'c-7', name: 'نورية الغرياني', phone: '0940000107', city: 'غريان' },
    {
      id: 'c-8',
      name: 'مؤسسة البناء الحديث',
      phone: '0910000108',
      city: 'الزاوية',
      group: 'مقاولون',
      paymentTermsDays: 30,
    },
  ]
  // For a customer outside IMPORTED the condition is false, and spreading false adds nothing, so
  // the record has no imported field at all.
  return rows.map((row) => ({
    ...row,
    createdAt: at(ago(58), 9),
    ...OFFICE,
    ...(IMPORTED.has(row.id) && { imported }),
  }))
}

/**
 * The ids and names of s-1 and s-2 are written out again in purchases(), so a change to either
 * must be made in both places.
 */
export function suppliers(): SupplierRecord[] {
  const createdAt = at(ago(60), 9)
  return [
    {
      id: 's-1',
      name: 'مصنع النخيل للأثاث',
      phone: '0910000201',
      city: 'مصراتة',
      contactName: 'يوسف',
      paymentTermsDays: 45,
      billKind: 'goods',
      createdAt,
      ...OFFICE,
    },
    {
      id: 's-2',
      name: 'شركة الميناء لمواد البناء',
      phone: '0910000202',
      city: 'الخمس',
      contactName: 'حسين',
      paymentTermsDays: 30,
      billKind: 'goods',
      createdAt,
      ...OFFICE,
    },
    { id: 's-3', name: 'ورشة الإتقان للتركيب', phone: '0920000203', createdAt, ...OFFICE },
  ]
}

/**
 * Starting dates are counted back in months from today, so the lengths of service stay 26, 14 and
 * 7 months whenever the demo is opened.
 */
export function employees(): Employee[] {
  const createdAt = at(ago(60), 9)
  return [
    {
      id: 'emp-1',
      name: 'فرج الشريف',
      title: 'بائع',
      phone: '0920000301',
      salary: d(1500),
      payDay: 28,
      startedAt: addMonths(ago(0), -26),
      active: true,
      createdAt,
      ...OFFICE,
    },
    {
      id: 'emp-2',
      name: 'إيمان بن زيد',
      title: 'بائعة',
      phone: '0940000302',
      salary: d(1400),
      payDay: 28,
      startedAt: addMonths(ago(0), -14),
      active: true,
      createdAt,
      ...OFFICE,
    },
    {
      id: 'emp-3',
      name: 'مفتاح العبيدي',
      title: 'أمين المخزن',
      phone: '0920000303',
      salary: d(1200),
      payDay: 28,
      startedAt: addMonths(ago(0), -7),
      active: true,
      createdAt,
      ...OFFICE,
    },
  ]
}

/**
 * Each file has the same id as its employee. The pins are what links a person to the attendance
 * clock: punches() writes its rows under 1, 2 and 9, and a pin changed only here would leave those
 * punches without an owner. The fixed contract ends two months from today, so it is always near
 * its end but never past it.
 */
export function hrFiles(): HrFile[] {
  const createdAt = at(ago(59), 9)
  return [
    {
      id: 'emp-1',
      employeeId: 'emp-1',
      contractKind: 'open',
      nationality: 'libyan',
      pins: ['1'],
      createdAt,
      ...OFFICE,
    },
    {
      id: 'emp-2',
      employeeId: 'emp-2',
      contractKind: 'fixed',
      contractEnd: addMonths(ago(0), 2),
      nationality: 'libyan',
      pins: ['2'],
      scheduleId: 'sch-day',
      createdAt,
      ...OFFICE,
    },
    {
      id: 'emp-3',
      employeeId: 'emp-3',
      contractKind: 'open',
      nationality: 'libyan',
      pins: ['9'],
      scheduleId: 'sch-store',
      createdAt,
      ...OFFICE,
    },
  ]
}

export function workSchedules(): WorkSchedule[] {
  const written = { createdAt: at(ago(60), 9), ...OFFICE }
  // Called only to learn which weekdays the standard week has. The empty name and the hours passed
  // in go unused, as just the keys of week are read.
  const { week } = standardSchedule('', '09:00', '13:00')
  const periods = [
    { start: '09:00', end: '13:00' },
    { start: '17:00', end: '21:00' },
  ]
  // Every one of those weekdays gets the same two periods, and they all share one array, so
  // changing it for one day would change it for all.
  const inTwoPeriods = Object.fromEntries(Object.keys(week).map((weekday) => [weekday, { periods }]))
  // The hours fit the punches: the storekeeper's 08:10:02 is ten minutes after his start at 08:00
  // and within his grace of 15. The seller's four punches a day follow the two periods of
  // sch-office, though his file names no schedule.
  return [
    { id: 'sch-office', name: 'دوام المعرض', week: inTwoPeriods, graceLateMin: 10, ...written },
    { id: 'sch-day', ...standardSchedule('دوام متصل', '09:00', '17:00'), graceLateMin: 10, ...written },
    { id: 'sch-store', ...standardSchedule('دوام المخزن', '08:00', '16:00'), graceLateMin: 15, ...written },
  ]
}
