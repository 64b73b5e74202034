/*
 * Follows a category reference from a search to its name: `categoryChoices` lists the rows,
 * `onlyChoice` picks one if it is the only one, and `categoryRefName` tells what a reference is
 * called.
 */
import { aCategory } from '@/core/money/testing/fixtures'
import { categoryChoices, categoryRefName, onlyChoice } from './categoryRef'

const rent = aCategory({ id: 'rent', name: 'إيجار' })
/**
 * It shares its name with the suggestion `x-host` but not its id. Being archived, it does not keep
 * that suggestion from being offered.
 */
const hidden = aCategory({ id: 'old', name: 'ضيافة ونظافة', archived: true })

const idsOf = (rows: readonly { readonly id: string }[]) => rows.map(({ id }) => id)

// "مولد" is a word of a suggestion, not its name, so it is also offered as typed; the suggestion
// still wins the pick.
it.each([
  { text: 'ايجار', own: ['rent'], suggested: [], typed: undefined, picks: 'rent' },
  { text: 'مولد', own: [], suggested: ['x-powr'], typed: 'مولد', picks: 'x-powr' },
  { text: ' حراسة ', own: [], suggested: [], typed: 'حراسة', picks: 'name:حراسة' },
  { text: 'ضيافه ونظافه', own: [], suggested: ['x-host'], typed: undefined, picks: 'x-host' },
])('a search for "$text" picks $picks', ({ text, own, suggested, typed, picks }) => {
  const choices = categoryChoices(text, [rent, hidden])
  expect(idsOf(choices.own)).toEqual(own)
  expect(idsOf(choices.suggested)).toEqual(suggested)
  expect(choices.typed).toBe(typed)
  expect(onlyChoice(choices)).toBe(picks)
})

it('offers no typed name where only known ones count, and no suggestion that is stored under its id', () => {
  expect(onlyChoice(categoryChoices('حراسة', [rent], true))).toBeUndefined()
  const { suggested } = categoryChoices('', [aCategory({ id: 'x-powr', name: 'الضي', archived: true })])
  expect(idsOf(suggested)).not.toContain('x-powr')
})

// An unknown id falls back to the general name, an empty reference to no name.
it.each([
  { ref: 'old', name: 'ضيافة ونظافة' },
  { ref: 'x-move', name: 'نقل ومواصلات' },
  { ref: 'name:حراسة', name: 'حراسة' },
  { ref: 'gone', name: 'مصروفات أخرى' },
  { ref: '', name: '' },
])('calls "$ref" "$name"', ({ ref, name }) => {
  expect(categoryRefName(ref, [rent, hidden])).toBe(name)
})
