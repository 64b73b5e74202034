/** The words that differ by who owes whom. */
import type { LoanSide } from '@/core/personal/loans'

/** As a link carries it. */
export const sideOf = (text: string | undefined): LoanSide => (text === 'borrowed' ? 'borrowed' : 'lent')

/**
 * Written to the user, by the side of the loan. Both sides need the same keys, since a caller
 * picks the side first and then the word. Money that was lent comes in again when it is repaid, so
 * `account` asks where it arrived.
 */
export const REPAY_WORDS = {
  lent: {
    title: 'ردّ لي',
    subtitle: 'ما ردّه لك من سلفه',
    who: 'مَن ردّ؟',
    account: 'وصل المال إلى',
    nothingOpen: 'لا سلف مفتوحة لك عند هذا الشخص.',
    nobody: {
      title: 'لا سلف مفتوحة لك عند أحد',
      body: 'سجّل سلفة أولًا، ثم سجّل ما يُردّ منها هنا.',
      action: 'سلّفت',
    },
  },
  borrowed: {
    title: 'رددت',
    subtitle: 'ما رددته من سلفك',
    who: 'لمَن رددت؟',
    account: 'خرج المال من',
    nothingOpen: 'لا سلف مفتوحة عليك لهذا الشخص.',
    nobody: {
      title: 'لا سلف مفتوحة عليك',
      body: 'ما تستلفه يظهر هنا حتى تردّه.',
      action: 'استلفت',
    },
  },
} as const

/**
 * The account words stand the other way round than in REPAY_WORDS: lending takes money out of an
 * account, and borrowing brings it in.
 */
export const LOAN_WORDS = {
  lent: {
    title: 'سلّفت',
    account: 'خرج المال من',
    left: 'بقي عليه',
    repay: 'سجّل ما ردّه',
    legs: 'ما أعطيته',
    repayments: 'ما ردّه',
    opened: 'سلّفته',
  },
  borrowed: {
    title: 'استلفت',
    account: 'وصل المال إلى',
    left: 'بقي له عليك',
    repay: 'سجّل ما رددته',
    legs: 'ما أخذته',
    repayments: 'ما رددته',
    opened: 'استلفت منه',
  },
} as const
