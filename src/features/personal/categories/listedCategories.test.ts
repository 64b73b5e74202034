/*
 * Checks the order, the use counts and the choice by kind of listedCategories in a single
 * scenario.
 */
import { aPersonalCategory, aPersonalTxn } from '@/core/personal/testing/fixtures'
import { listedCategories } from './listedCategories'

// The archived one has 2 uses yet comes after those with 0. The two unused ones are ordered by
// name, and the income category drops out because expenses are asked for.
it('lists the most used first, then by name, and what is archived last', () => {
  const categories = [
    aPersonalCategory({ id: 'old', name: 'ألعاب', archived: true }),
    aPersonalCategory({ id: 'fuel', name: 'وقود' }),
    aPersonalCategory({ id: 'food', name: 'أكل' }),
    aPersonalCategory({ id: 'rent', name: 'سكن' }),
    aPersonalCategory({ id: 'salary', name: 'مرتب', kind: 'income' }),
  ]
  const txns = ['old', 'old', 'rent'].map((categoryId, at) => aPersonalTxn({ id: `${at}`, categoryId }))
  const listed = listedCategories(categories, txns, 'expense')
  expect(listed.map(({ category, uses }) => [category.id, uses])).toEqual([
    ['rent', 1],
    ['food', 0],
    ['fuel', 0],
    ['old', 2],
  ])
})
