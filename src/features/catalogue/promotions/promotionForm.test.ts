/*
 * Follows a promotion from its stored shape into the form and back, and checks the seasons on
 * offer.
 */
import { aPromotion, aStyle } from '@/core/catalogue/testing/fixtures'
import { openPromotion, promotionInput, seasonsToChoose } from './promotionForm'

const today = '2024-05-10'

it('opens a new promotion on everything, for thirty days', () => {
  // Thirty days count the first one: 10 May plus 29 is 8 June. The percentage is typed in Arabic
  // digits and comes out as the number 30.
  expect(promotionInput({ ...openPromotion(undefined, today), pct: '٣٠' })).toEqual({
    name: '',
    pct: 30,
    from: today,
    to: '2024-06-08',
    scope: { all: true },
  })
})

it.each([
  { stored: { season: 'صيفي', styleIds: ['a'] }, kept: { season: 'صيفي' } },
  { stored: { categoryIds: ['shirts', 'shoes'] }, kept: { categoryIds: ['shirts'] } },
  { stored: { styleIds: ['a', 'b'] }, kept: { styleIds: ['a', 'b'] } },
  { stored: { productIds: ['belt'] }, kept: {} },
])('of the scope $stored the form holds $kept', ({ stored, kept }) => {
  // The season wins over styles, the first of several categories is held, and a scope of single
  // products leaves nothing chosen.
  expect(promotionInput(openPromotion(aPromotion({ scope: stored }), today)).scope).toEqual(kept)
})

it('counts only what was chosen under the kind that is shown', () => {
  // Holds a season and a style at once, as after switching between kinds.
  const form = { ...openPromotion(aPromotion({ scope: { season: 'صيفي' } }), today), styleIds: ['a'] }
  expect(promotionInput({ ...form, kind: 'category' }).scope).toEqual({})
  expect(promotionInput({ ...form, kind: 'items' }).scope).toEqual({ styleIds: ['a'] })
})

it('offers each season once, the chosen one too', () => {
  const styles = [
    aStyle({ season: 'ربيعي' }),
    aStyle({ season: 'صيفي' }),
    aStyle({ season: 'ربيعي' }),
    aStyle(),
  ]
  expect(seasonsToChoose(styles, 'التصفية')).toEqual(['ربيعي', 'صيفي', 'شتوي', 'العيد', 'المدارس', 'التصفية'])
})
