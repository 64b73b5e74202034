/*
 * Checks the notes that tell the user about a write, at three levels: a single row, a document
 * path and a whole batch. The cases build on each other, since a path inside a business collection
 * and the leading item of a batch both end up in describeRow. Expected titles are the literal
 * Arabic words, so a changed label fails here too.
 */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { describeBatch, describePath, describeRow } from './notes'

// Odd input must drop a field, not break the note: the time is cut to its first ten characters, a
// total of 0 stays, and "toString" finds no label because the lookup is a Map.
it.each([
  {
    row: 'a return, with a time for a date',
    kind: 'invoices',
    fields: { type: 'return', number: ' R-7 ', customerName: 'خالد', total: 0, date: '2026-03-01T10:00' },
    note: { title: 'راجع R-7', detail: 'خالد', amount: 0, date: '2026-03-01' },
  },
  {
    row: 'a document of an unknown type',
    kind: 'invoices',
    fields: { type: 'toString' },
    note: { title: 'فاتورة' },
  },
  {
    row: 'a purchase',
    kind: 'purchases',
    fields: { number: '12', supplierName: 'النور', total: 5_000 },
    note: { title: 'فاتورة شراء 12', detail: 'النور', amount: 5_000 },
  },
  {
    row: 'a salary with a blank party and an amount that is no number',
    kind: 'payroll',
    fields: { partyName: ' ', employeeName: 'سالم', note: 'مارس', amount: {}, date: 'أمس' },
    note: { title: 'راتب أو سلفة', detail: 'سالم' },
  },
  {
    row: 'a cheque without a party',
    kind: 'cheques',
    fields: { number: '88' },
    note: { title: 'صك', detail: '88' },
  },
  {
    row: 'a plain record by its name',
    kind: 'priceLists',
    fields: { name: 'الجملة', amount: 1 },
    note: { title: 'قائمة أسعار: الجملة' },
  },
  {
    row: 'a kind that no area knows',
    kind: 'secrets',
    fields: { name: 'شاي', amount: 1 },
    note: { title: 'تغيير في الدفتر: شاي' },
  },
])('describes $row', ({ kind, fields, note }) => {
  // Strict equality also fails on a key that holds undefined, so absent details must be left out
  // altogether.
  expect(describeRow(kind, fields)).toStrictEqual({ kind, ...note })
})

// All are deletions, yet settings, counters and the device keep their plain title without a
// removed mark.
it.each([
  ['users/s/catalog/p1', { kind: 'catalog', title: 'حذف صنف: سكر', removed: true }],
  ['users/s/meta/settings', { kind: 'settings', title: 'الإعدادات' }],
  ['users/s/counters/u', { kind: 'counters', title: 'ترقيم المستندات' }],
  ['memberships/s/devices/t', { kind: 'device', title: 'تسجيل هذا الجهاز' }],
  ['memberships/s/members/u', { kind: 'team', title: 'إزالة عضو من الفريق' }],
  ['users/s/trash/t', { kind: 'other', title: 'تغيير في الدفتر' }],
])('describes a deletion at %s', (path, note) => {
  expect(describePath(path, { name: 'سكر' }, BUSINESS_COLLECTIONS, true)).toStrictEqual(note)
})

// For the two sales the amount is 7,000 + 2,000 + 12,000 = 21,000; the entry of -500 has no
// groupId, so it counts only in docs. Of one kind, the write sorts before the deletion.
it.each([
  { batch: 'nothing', items: [], note: { kind: 'other', title: 'تغيير في الدفتر' } },
  { batch: 'one write', items: [{ kind: 'voids' }], note: { kind: 'voids', title: 'رقم ملغى' } },
  {
    batch: 'a deletion that outranks the writes',
    items: [{ kind: 'trail' }, { kind: 'stockMoves' }, { kind: 'customers', removed: true }],
    note: { kind: 'customers', title: 'حذف زبون', removed: true, docs: 3 },
  },
  {
    batch: 'a deletion and a write of one kind',
    items: [{ kind: 'payments', removed: true }, { kind: 'payments' }],
    note: { kind: 'payments', title: 'دفعة', docs: 2 },
  },
  {
    batch: 'a collection for two sales and his account',
    items: [
      { kind: 'payments', row: { groupId: 'g', amount: 7_000 } },
      { kind: 'payments', row: { groupId: 'g', amount: 2_000 } },
      { kind: 'entries', row: { groupId: 'g', amount: -12_000 } },
      { kind: 'entries', row: { amount: -500 } },
    ],
    note: { kind: 'payments', title: 'دفعة', amount: 21_000, docs: 4 },
  },
])('names a batch of $batch', ({ items, note }) => {
  expect(describeBatch(items)).toStrictEqual(note)
})
