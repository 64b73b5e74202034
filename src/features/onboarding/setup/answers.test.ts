/*
 * Checks the patch that the setup's answers make of given settings. Each case starts from the
 * answers those settings would give, changes a few, and looks at one part of the result: the first
 * number, the reminders or the payment methods.
 */
import { DEFAULT_PAYMENT_METHODS, LEASE_DEPOSIT_METHOD } from '@/core/money/paymentMethods'
import { mergeSettings } from '@/core/settings/settings'
import { answersFrom, type OnboardingAnswers, onboardingPatch, optionalMethods } from './answers'

/**
 * The switched-off backup notice must come through a patch untouched, and the deposit method must
 * not be offered as a choice.
 */
const settings = mergeSettings({
  notify: { backup: false },
  paymentMethods: [
    ...DEFAULT_PAYMENT_METHODS,
    { id: LEASE_DEPOSIT_METHOD, label: 'مبلغ التأمين', hidden: true },
  ],
})

const patchOf = (answers: Partial<OnboardingAnswers>) =>
  onboardingPatch({ ...answersFrom(settings), ...answers }, settings)

describe('onboardingPatch', () => {
  // Fractions are cut off, not rounded. What is no usable number becomes 1, and a huge one stops
  // at twelve digits.
  it.each([
    { typed: 0, saved: 1 },
    { typed: -4, saved: 1 },
    { typed: Number.NaN, saved: 1 },
    { typed: 12.9, saved: 12 },
    { typed: 1e20, saved: 999_999_999_999 },
  ])('saves the first number $typed as $saved', ({ typed, saved }) => {
    expect(patchOf({ nextNumber: typed }).nextNumber).toBe(saved)
  })

  it.each([
    { sales: 'cash', stock: true, reminds: false },
    { sales: 'credit', stock: false, reminds: true },
    { sales: 'both', stock: true, reminds: true },
  ] as const)('sets the reminders of $sales sales, and keeps the others', ({ sales, stock, reminds }) => {
    expect(patchOf({ sales, stock }).notify).toEqual({
      backup: false,
      collect: reminds,
      overdue: reminds,
      lowStock: stock,
    })
  })

  it('hides the methods that were switched off, but never cash, and does not ask about deposits', () => {
    // Cash was not among the chosen ids and still stays visible.
    const shown = patchOf({ methods: ['card'] }).paymentMethods?.filter(({ hidden }) => !hidden)
    expect(shown?.map(({ id }) => id)).toEqual(['cash', 'card'])
    expect(optionalMethods(settings).map(({ id }) => id)).toEqual(['bank', 'card', 'cheque'])
  })
})
