/*
 * Checks that the chart is the fixed accounts followed by those derived from a business's own
 * records, and that an id alone leads back to the same kind of account. Payments are then sent to
 * these ids, so the prefixes, the fixed ids and the test for money have to agree with each other.
 */
import {
  accountById,
  assetAccountFor,
  CHART,
  type ChartAccount,
  expenseNature,
  fullChart,
  holdsMoney,
} from './chart'
import { DEFAULT_PAYMENT_METHODS } from './paymentMethods'

const capital: ChartAccount = { id: 'own:1', code: '3000', name: 'رأس المال', kind: 'equity' }

describe('fullChart', () => {
  it('is the 29 fixed accounts for a business that added nothing', () => {
    // The deposit method must add no wallet, because its account is already fixed as 2120.
    const methods = [...DEFAULT_PAYMENT_METHODS, { id: 'lease-deposit', label: 'مبلغ التأمين' }]
    expect(fullChart({ methods })).toEqual(CHART)
    // The next test cuts the chart at 29 to see only what was added, so both numbers change
    // together.
    expect(new Set(CHART.map(({ code }) => code)).size).toBe(29)
  })

  it('goes on with own accounts, banks, wallets and categories, and admits no own account without its prefix', () => {
    // The own account with the id "cash" is dropped, or it would stand beside the fixed one. A
    // hidden method keeps its account.
    const chart = fullChart({
      own: [capital, { ...capital, id: 'cash' }],
      banks: [{ id: 'abcdefgh', name: 'الساحل', last4: '4410' }],
      methods: [{ id: 'custom-1', label: 'محفظة', hidden: true }],
      categories: [{ id: 'x-rent', name: 'إيجار' }],
    })
    // A derived code takes the first six characters of the id: "abcdefgh" gives "abcdef", while
    // "x-rent" fits whole.
    expect(chart.slice(29).map(({ id, code, name }) => [id, code, name])).toEqual([
      ['own:1', '3000', 'رأس المال'],
      ['bank:abcdefgh', '1010-abcdef', 'الساحل ··4410'],
      ['money:custom-1', '1030-custom', 'محفظة'],
      ['expense:x-rent', '6000-x-rent', 'إيجار'],
    ])
  })
})

describe('accountById', () => {
  // Fixed accounts are looked up first, so the label given for the deposits is ignored. A custody
  // drops its prefix before the code is cut, giving 123456, and its leading word goes only when a
  // name follows it.
  it.each([
    {
      what: 'deposits are no wallet',
      id: 'money:lease-deposit',
      label: 'س',
      is: ['2120', 'تأمينات المستأجرين'],
    },
    { what: 'a nameless bank', id: 'bank:b1', label: ' ', is: ['1010-b1', 'حساب مصرفي'] },
    {
      what: 'a custody',
      id: 'money:custody-1234567',
      label: 'عهدة  خالد',
      is: ['1150-123456', 'عهد الموظفين: خالد'],
    },
    {
      what: 'a custody of nobody',
      id: 'money:custody-1',
      label: 'عهدة',
      is: ['1150-1', 'عهد الموظفين: عهدة'],
    },
    { what: 'a nameless custody', id: 'money:custody-1', label: '', is: ['1150-1', 'عهد الموظفين'] },
    { what: 'a nameless app', id: 'money:app-wasel', label: '', is: ['1030-app-wa', 'مستحقات wasel'] },
    { what: 'a nameless wallet', id: 'money:custom-1', label: '', is: ['1030-custom', 'custom-1'] },
    { what: 'no category', id: 'expense:', label: '', is: ['6900', 'مصروفات أخرى'] },
    { what: 'an own account', id: 'own:1', label: '', is: ['3000', 'رأس المال'] },
  ])('resolves $what', ({ id, label, is }) => {
    // Names are keyed by the id without its prefix, which is how the lookup asks for them.
    const account = accountById(id, new Map([[id.split(':')[1] ?? '', label]]), [capital])
    expect([account?.code, account?.name]).toEqual(is)
  })

  // An own account must be among the records passed in; its prefix is not enough.
  it.each(['own:deleted', 'loan:1', 'constructor', ''])('knows no account "%s"', (id) => {
    expect(accountById(id, undefined, [capital])).toBeNull()
  })
})

describe('assetAccountFor', () => {
  // Card takings wait in clearing even when a bank is named, but a card payment going out leaves
  // that bank directly.
  it.each([
    { method: undefined, bank: 'b1', way: 'in', account: 'cash', isMoney: true },
    { method: 'card', bank: 'b1', way: 'in', account: 'cardClearing', isMoney: false },
    { method: 'card', bank: 'b1', way: 'out', account: 'bank:b1', isMoney: true },
    { method: 'cheque', bank: undefined, way: 'in', account: 'bank', isMoney: true },
    { method: 'app-wasel', bank: 'b1', way: 'in', account: 'money:app-wasel', isMoney: true },
    { method: 'lease-deposit', bank: undefined, way: 'in', account: 'money:lease-deposit', isMoney: false },
  ] as const)('sends $method $way to $account', ({ method, bank, way, account, isMoney }) => {
    expect(assetAccountFor(method, bank, way)).toBe(account)
    // Deposits wear the wallet prefix, so they have to be ruled out before prefixes are compared.
    expect(holdsMoney(account)).toBe(isMoney)
  })
})

it('takes goods paid on a supplier’s account for a payment to him', () => {
  // The supplier is tested before the stock flag, so he wins when both are set.
  expect(expenseNature({ supplierId: 'supplier-1', stockPurchase: true })).toBe('settles-supplier')
})
