/*
 * Takes a staff custody through its life, from opening and feeding to spending, giving back,
 * closing and deletion, and checks the stored rows and the refusals on the way. A custody's
 * balance is worked out from the transfers and expenses under its own payment method, so many
 * tests compare that balance after a few moves. Others cover repeated and late writes, a change of
 * holder and the demo. The last test plays random histories and holds the balance against the
 * custody's account in the journal after each step.
 */
import fc from 'fast-check'

import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { saveSettings } from '@/books/frame/settings'
import { deleteTransfer } from '@/books/money/transfers'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf, expectBooksToAgree } from '@/core/accounting/testing/laws'
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import { custodyAccount, custodyFigures } from '@/core/projects/site/custody'
import { aCustody, aProject } from '@/core/projects/testing/fixtures'
import { LedgerRefusal } from '@/core/values/refusal'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { markShotsBuild, setDemoFlag } from '@/store/demo/demoMode'
import { seedStore } from '@/store/live/sync'
import { getData, storedRow } from '@/store/state/snapshot'
import {
  continueAs,
  continueAsUser,
  openTestBusiness,
  seed,
  takeRefusedWrites,
  writesAnswered,
} from '@/store/testing/testBusiness'
import { retryRefused, syncJournal } from '@/store/writes/journal'
import { closeCustody, custodyBalanceNow, deleteCustody, reopenCustody, saveCustody } from './custodies'
import { feedCustody, issueCustodyVoucher, returnFromCustody, spendFromCustody } from './custodyMoney'

/**
 * The fixed id makes repeated saves fall on the same custody. The spaces round the name must be
 * gone from the labels and notes built from it.
 */
const KHALED = { id: 'k', holderName: ' خالد ' }

const balance = () => custodyBalanceNow({ methodId: 'custody-k' })

/**
 * Works the same balance out by a second road, through the journal. An account without movements
 * is absent there and counts as 0.
 */
const inJournal = () => balancesOf(journalOfLedger(getData())).get(custodyAccount('custody-k')) ?? 0

const custodyMethods = () => getData().settings?.paymentMethods.filter(({ id }) => id.startsWith('custody-'))

// Each test gets a fresh business with one project and no custody.
beforeEach(() => openTestBusiness({ projects: [aProject()] }))

it('is fed, spent and given back, and closes once neither side owes the other', async () => {
  await continueAs('accountant')
  // The limit doesn't refuse money: the feed of 2,000,000 below goes through.
  await saveCustody({ ...KHALED, limit: 300_000 })
  const fed = await feedCustody('k', { amount: 2_000_000, method: 'cash' })
  const spent = await spendFromCustody('k', { amount: 2_120_005, note: 'إسمنت', projectId: aProject().id })
  // 2,000,000 in and 2,120,005 out leave -120,005: the holder paid the rest himself, and the
  // business owes it to him.
  expect([balance(), inJournal()]).toEqual([-120_005, -120_005])
  expect(storedRow('transfers', fed)).toMatchObject({
    from: 'cash',
    to: 'money:custody-k',
    note: 'تغذية عهدة خالد',
    custodyId: 'k',
  })
  expect(storedRow('expenses', spent)).toMatchObject({ method: 'custody-k', custodyId: 'k' })
  // Amounts are whole thousandths, so 120_005 reads as 120.005 in the sentence.
  await expect(closeCustody('k')).rejects.toThrow('للموظف على الشركة 120.005. غذِّ العهدة بها أولًا')
  await expect(returnFromCustody('k', { amount: 1 })).rejects.toThrow('لا شيء في العهدة يُرجَع.')

  // Brings the balance from -120,005 to 80,000. The custody now owes the business, which stops the
  // closing from the other side.
  await feedCustody('k', { amount: 200_005, method: 'bank', bankAccountId: 'main' })
  await expect(closeCustody('k')).rejects.toThrow('في العهدة 80. سجّل إرجاعها')
  // One thousandth above the balance is already too much.
  await expect(returnFromCustody('k', { amount: 80_001 })).rejects.toThrow('أكبر من الباقي في العهدة (80)')
  const back = await returnFromCustody('k', { amount: 80_000, method: 'cheque', bankAccountId: 'main' })
  expect(storedRow('transfers', back)).toMatchObject({ to: 'bank:main', note: 'إرجاع من عهدة خالد للشركة' })

  await closeCustody('k')
  await expect(feedCustody('k', { amount: 1 })).rejects.toThrow('هذه العهدة مقفلة. افتحها من جديد أولًا.')
  await expect(spendFromCustody('k', { amount: 1 })).rejects.toThrow('هذه العهدة مقفلة.')
  // Closing doesn't open the way to deletion: the moves remain, and they are what refuses it.
  await expect(deleteCustody('k')).rejects.toThrow('لهذه العهدة حركات، فلا تُحذف.')
  await reopenCustody('k')
  await spendFromCustody('k', { amount: 1 })
  // The field must be gone from the row, not stand there without a value.
  expect(storedRow('staffCustodies', 'k')).not.toHaveProperty('closedAt')
  expectBooksToAgree(getData(), getData().settings)
})

it('moves money once, however often the same form asks', async () => {
  // The second call finds the row of the first and edits it. Without the shared id it would be
  // refused, as khaled has an open custody by then.
  const open = () => saveCustody({ ...KHALED, holderUid: 'khaled' })
  await Promise.all([open(), open()])
  await Promise.all([1, 2].map(() => feedCustody('k', { id: 'feed', amount: 50_000 })))
  await Promise.all([1, 2].map(() => spendFromCustody('k', { id: 'spend', amount: 20_000 })))
  // The first return empties the custody. The second must be recognised by its id before the
  // balance is checked, or it would be refused for lack of money.
  await Promise.all([1, 2].map(() => returnFromCustody('k', { id: 'back', amount: 30_000 })))
  // 50,000 less 20,000 less 30,000 is 0, and the two transfers are the feed and the return.
  expect(balance()).toBe(0)
  expect(getData()).toMatchObject({ staffCustodies: [{ id: 'k' }], transfers: [{}, {}], expenses: [{}] })
})

it('adds its hidden method to those of the business, and renames it with the holder', async () => {
  await saveCustody(KHALED)
  await saveCustody({ id: 'm', holderName: 'منى' })
  // The renamed method is put at the end of the list, which is why k stands after m below.
  await saveCustody({ id: 'k', holderName: 'سالم' })
  expect(getData().settings?.paymentMethods).toEqual([
    ...DEFAULT_PAYMENT_METHODS,
    { id: 'custody-m', label: 'عهدة منى', hidden: true },
    { id: 'custody-k', label: 'عهدة سالم', hidden: true },
  ])

  // These settings have lost the custody's method. The next feed must put it back, since the money
  // in the custody is booked under it.
  await seed({ settings: { paymentMethods: [{ id: 'cash', label: 'كاش' }] } })
  await feedCustody('k', { amount: 1_000 })
  expect(getData().settings?.paymentMethods.map(({ label }) => label)).toEqual(['كاش', 'عهدة سالم'])
  // Saves a list that doesn't mention the custody's method, which has to survive that.
  await saveSettings({ paymentMethods: DEFAULT_PAYMENT_METHODS })
  expect(custodyMethods()).toHaveLength(1)
})

it('adds the method of a custody that the server takes only later, beside one that was opened meanwhile', async () => {
  await setDatabaseLine({ state: 'refusing' })
  await saveCustody(KHALED)
  await takeRefusedWrites()
  await setDatabaseLine({ state: 'reachable' })
  await saveCustody({ id: 'm', holderName: 'منى' })
  // The refused write is older than the custody of m. Sending it again must add its method to the
  // list as it is now, not put back the list of that time.
  for (const { id } of syncJournal().refused) await retryRefused(id)
  await writesAnswered()
  expect(custodyMethods()?.map(({ id }) => id)).toEqual(['custody-m', 'custody-k'])
})

it('keeps what an edit does not name, and clears what it names without a value', async () => {
  await saveCustody({ ...KHALED, title: 'مهندس', limit: 5_000, note: 'للفيلا' })
  // Read before the second save, to show that an edit keeps the day and time of the opening.
  const { openedAt, createdAt } = storedRow('staffCustodies', 'k') ?? {}
  // The blank title and the limit of 0 are named and so cleared; the note isn't named and stays.
  await saveCustody({ id: 'k', holderName: 'خالد', title: ' ', limit: 0 })
  const custody = storedRow('staffCustodies', 'k')
  expect(custody).toMatchObject({ methodId: 'custody-k', note: 'للفيلا', openedAt, createdAt })
  expect([custody?.title, custody?.limit]).toEqual([undefined, undefined])
})

it('shows a new holder all that the custody went through before it was his', async () => {
  await saveCustody(KHALED)
  await feedCustody('k', { amount: 500_000 })
  await spendFromCustody('k', { amount: 120_000 })
  const engineer = await continueAs('engineer', { projects: [aProject().id] })
  // The engineer isn't the holder yet, so neither the custody nor its moves reach him.
  expect(getData()).toMatchObject({ staffCustodies: [], transfers: [], expenses: [] })
  await continueAsUser()
  // Naming a holder marks the earlier moves with him as well. Without that he would see the
  // custody but not its past, and a wrong balance.
  await saveCustody({ ...KHALED, holderUid: engineer.uid })

  await continueAsUser(engineer.uid)
  // 500,000 less 120,000. Both moves were made before he became the holder.
  expect(balance()).toBe(380_000)
  await spendFromCustody('k', { amount: 80_000, projectId: aProject().id })
  expect(balance()).toBe(300_000)
  await continueAsUser()
  expect(balance()).toBe(300_000)

  // Naming holderUid without a value takes the holder away, and his mark must leave the expenses
  // too.
  await saveCustody({ ...KHALED, holderUid: undefined })
  expect(getData().expenses?.filter(({ custodyHolder }) => custodyHolder)).toEqual([])
})

it('keeps an expense that is edited on the page of expenses', async () => {
  await saveCustody({ ...KHALED, holderUid: 'khaled' })
  const id = await spendFromCustody('k', { amount: 10_000 })
  // The input carries no custodyId or holder, as the page of expenses knows nothing of them, yet
  // both must stay on the row.
  await saveExpense({ id, date: '2024-05-07', amount: 15_000, method: 'custody-k', note: 'ديزل' })
  expect(storedRow('expenses', id)).toMatchObject({ custodyId: 'k', custodyHolder: 'khaled' })
  // The new amount replaces the 10,000 and isn't added to it. Nothing was ever fed, so the balance
  // is below zero.
  expect(balance()).toBe(-15_000)
})

it('numbers a voucher once, and one whose transfer is gone not at all', async () => {
  await saveCustody(KHALED)
  const feed = await feedCustody('k', { amount: 1_000 })
  // Both requests get the number 1: the second finds the voucher already numbered.
  expect(await Promise.all([issueCustodyVoucher(feed), issueCustodyVoucher(feed)])).toEqual([1, 1])
  expect(await issueCustodyVoucher('gone')).toBeUndefined()
})

it('deletes a custody through which no money went', async () => {
  await saveCustody(KHALED)
  // Deleting the one transfer leaves the custody without moves, so the deletion below is allowed.
  await deleteTransfer(await feedCustody('k', { amount: 1_000 }))
  await deleteCustody('k')
  expect(getData().staffCustodies).toEqual([])
  await expect(reopenCustody('k')).rejects.toThrow('هذه العهدة لم تعد موجودة.')
})

// The cases work on custody 1, which is seeded for ali. Saving k for ali is therefore a second
// open custody for one person. The date 2024-04-30 is itself the last closed day, so the limit
// counts as closed.
it.each<[string, () => Promise<unknown>]>([
  ['اكتب اسم صاحب العهدة.', () => saveCustody({ holderName: ' ' })],
  ['حد العهدة لا يكون بالسالب.', () => saveCustody({ ...KHALED, limit: -1 })],
  ['لهذا الشخص عهدة مفتوحة. غذِّها بدل فتح عهدة ثانية.', () => saveCustody({ ...KHALED, holderUid: 'ali' })],
  ['اكتب مبلغ التغذية.', () => feedCustody('1', { amount: 0 })],
  ['المبلغ أكبر من أن يُكتب.', () => feedCustody('1', { amount: 6_291_041_500_213_000 })],
  ['لا تُغذّى العهدة ببطاقة. اختر نقدًا أو حوالة.', () => feedCustody('1', { amount: 1, method: 'card' })],
  ['اختر الخزينة أو المصرف.', () => feedCustody('1', { amount: 1, method: 'custody-2' })],
  ['الدفاتر مقفلة', () => feedCustody('1', { amount: 1, date: '2024-04-30' })],
  ['اكتب المبلغ المُرجَع.', () => returnFromCustody('1', { amount: 0 })],
  ['اكتب المبلغ.', () => spendFromCustody('1', { amount: 0 })],
  ['الدفاتر مقفلة', () => spendFromCustody('1', { amount: 1, date: '2024-04-30' })],
])('refuses with "%s", and writes nothing', async (sentence, write) => {
  await seed({
    staffCustodies: [aCustody({ holderUid: 'ali' })],
    settings: { booksClosedThrough: '2024-04-30' },
  })
  await expect(write()).rejects.toThrow(sentence)
  // The seeded custody still stands alone, so the refused calls left no half of a move behind.
  expect(getData()).toMatchObject({ staffCustodies: [{}], transfers: [], expenses: [] })
})

it('goes the same way in a demo', async () => {
  // Taken before the switch to the demo, then seeded into it, so that the demo starts from the
  // same books.
  const books = getData()
  markShotsBuild()
  setDemoFlag(true)
  seedStore(books)
  await saveCustody(KHALED)
  await feedCustody('k', { amount: 1_000 })
  await saveCustody({ id: 'k', holderName: 'سالم' })
  expect(custodyMethods()).toEqual([{ id: 'custody-k', label: 'عهدة سالم', hidden: true }])
  expect(balance()).toBe(1_000)
})

/**
 * Restores for deleted expenses, the latest on top. It is shared by the steps of a history and
 * emptied between histories.
 */
const undone: (() => Promise<unknown>)[] = []

/**
 * Takes the row at pick modulo the length, and undefined from an empty list.
 */
const latestOf = <Row>(rows: readonly Row[] = [], pick: number) => rows[pick % rows.length]

const WORK: Readonly<Record<string, (amount: number, pick: number) => Promise<unknown>>> = {
  feed: (amount, pick) => feedCustody('k', { amount, method: ['cash', 'bank', 'wallet'][pick % 3] }),
  spend: (amount, pick) => spendFromCustody('k', { amount, date: `2024-05-0${pick + 1}` }),
  giveBack: (amount) => returnFromCustody('k', { amount }),
  // Random amounts would hardly ever hit the exact balance, and closing needs 0. This step and
  // settle get there from above and from below; a balance that is already 0 is refused as an
  // amount.
  giveAllBack: () => returnFromCustody('k', { amount: balance() }),
  settle: () => feedCustody('k', { amount: -balance() }),
  // The balance is checked when the closing succeeds. If that check fails, its error isn't a
  // LedgerRefusal, so the catch in the test still reports it.
  close: () => closeCustody('k').then(() => expect(balance()).toBe(0)),
  reopen: () => reopenCustody('k'),
  handOver: (_, pick) => saveCustody({ id: 'k', holderName: 'سالم', holderUid: `holder-${pick}` }),
  // Picks 0 and 3 switch the expense to cash, which takes it out of the custody; the others keep
  // its method and change the amount.
  editExpense: async (amount, pick) => {
    const expense = latestOf(getData().expenses, pick)
    if (expense) await saveExpense({ ...expense, amount, method: pick % 3 ? expense.method : 'cash' })
  },
  // Keeps what the deletion returned, so that a later undo can bring the same expense back,
  // perhaps after the custody was closed or handed over.
  deleteExpense: async (_, pick) => {
    const gone = await deleteExpense(latestOf(getData().expenses, pick)?.id ?? '')
    if (gone) undone.push(() => restoreExpense(gone))
  },
  undo: async () => undone.pop()?.(),
  deleteTransfer: (_, pick) => deleteTransfer(latestOf(getData().transfers, pick)?.id ?? ''),
}

it('holds what its account in the journal says, whatever was done, and closes at nothing', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(
        fc.tuple(fc.constantFrom(...Object.keys(WORK)), fc.integer({ min: 1, max: 9_999 }), fc.nat(5)),
        {
          maxLength: 25,
          size: 'max',
        },
      ),
      async (history) => {
        undone.length = 0
        await openTestBusiness({ staffCustodies: [aCustody({ id: 'k' })] })
        for (const [name, amount, pick] of history) {
          await WORK[name]?.(amount, pick).catch((error) => expect(error).toBeInstanceOf(LedgerRefusal))
          // Checked after refused steps too, so a refusal may not move one figure without the
          // other.
          expect(inJournal()).toBe(balance())
        }
        // The history may have ended with a closed custody, which refuses a feed. On an open one
        // this does nothing.
        await reopenCustody('k')
        // Gives at least one move, so that the loop below has something to check.
        await feedCustody('k', { amount: 1 })
        const { holderUid } = storedRow('staffCustodies', 'k') ?? {}
        const { lines } = custodyFigures(aCustody({ id: 'k' }), getData())
        for (const { id, source } of lines) {
          const record = storedRow(source === 'transfer' ? 'transfers' : 'expenses', id)
          // Whatever the order of handovers, edits and restores, a move must carry the present
          // holder, or nobody if there is none. A stale mark would hide the move from him.
          expect(record?.custodyHolder).toBe(holderUid)
        }
      },
    ),
    { numRuns: 40 },
  ))
