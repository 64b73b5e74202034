/*
 * Checks `RulesFile` from the outside: what a request costs, what it is answered, where limits end
 * it and which problems a file has. `fileWith` puts a condition, and functions if needed, into a
 * small file, and `judged` runs one fixed request against it. Reading is faked, so every document
 * looked up exists. The test of a batch hands one set to several requests in turn, so the order of
 * its lines matters.
 */
import type { AccessRequest } from '@/platform/local/database/accessRules'
import { RulesFile } from './rulesFile'

const fileWith = (condition: string, functions = '') =>
  new RulesFile(`rules_version = '2';
service cloud.firestore {
  match /databases/{database}/documents {
    ${functions}
    match /c/{id} { allow get: if ${condition}; }
  }
}`)

/**
 * It has no field `b`, so conditions that ask for `resource.data.b` meet an error.
 */
const REQUEST: AccessRequest = {
  operation: 'get',
  collection: 'c',
  id: 'x',
  caller: null,
  before: { a: 1, day: '2026-01-31' },
}

const judged = (file: RulesFile, batch?: Set<string>) => file.judge(REQUEST, () => ({ on: true }), batch)

/** As others measured it on the service: twenty of the same, joined by "&&". */
it.each([
  { of: 'true', expressions: 58 },
  { of: "id == 'x'", expressions: 98 },
  { of: 'resource.data.a == 1', expressions: 138 },
  { of: "id in ['x', 'y']", expressions: 138 },
  { of: "id[0:1] == 'x'", expressions: 158 },
  { of: "(id == 'x' ? true : false)", expressions: 158 },
  { of: 'isX(id)', expressions: 178 },
])('counts $expressions expressions in twenty times $of', ({ of, expressions }) => {
  const file = fileWith(
    Array(20).fill(of).join(' && '),
    "function isX(text) { let it = text; return it == 'x'; }",
  )
  // Nineteen `&&` cost two each, 38 in all. `id == 'x'` costs three, for the operator and its two
  // sides, so twenty of them make 60 and the sum is 98.
  expect(judged(file)).toEqual({ isAllowed: true, line: 5, errors: [], expressions })
})

it.each([
  { condition: 'resource.data.b == 1 || true', isAllowed: true },
  { condition: 'resource.data.b == 1 || false', isAllowed: false },
  { condition: '!(resource.data.b == 1 && false)', isAllowed: true },
  { condition: "resource.data.day < '2026-02-01'", isAllowed: true },
  { condition: 'resource.data.day < 5', isAllowed: false },
  { condition: 'get(/databases/$(database)/documents/c/y).data.on', isAllowed: true },
])('answers $isAllowed to $condition', ({ condition, isAllowed }) => {
  expect(judged(fileWith(condition)).isAllowed).toBe(isAllowed)
})

/**
 * Each path names another document, since a repeated one would count once.
 */
const lookUps = (count: number) =>
  Array.from({ length: count }, (_, index) => `exists(/databases/$(database)/documents/c/d${index})`).join(
    ' && ',
  )

// 500 times `true` costs 500, and the 499 `&&` between them 998, far past a thousand.
it.each([
  { limit: 'ten documents to a request', condition: lookUps(11) },
  { limit: 'a thousand expressions', condition: Array(500).fill('true').join(' && ') },
])('ends a request at $limit', ({ condition }) => {
  expect(judged(fileWith(condition))).toMatchObject({ isAllowed: false, overLimit: expect.any(String) })
})

it('ends a batch at twenty documents, each counted once', () => {
  // The 18 documents and two new ones make twenty. The second request repeats those two and adds
  // nothing; the third brings a twenty-first.
  const batch = new Set(Array.from({ length: 18 }, (_, index) => `c/other${index}`))
  expect(judged(fileWith(lookUps(2)), batch).isAllowed).toBe(true)
  expect(judged(fileWith(lookUps(2)), batch).isAllowed).toBe(true)
  expect(judged(fileWith(lookUps(3)), batch).overLimit).toBe('documents looked up')
})

it.each([
  { fault: 'an unknown function', condition: 'isOwner()', functions: '' },
  { fault: 'an unknown name', condition: 'uid == id', functions: '' },
  { fault: 'an argument too few', condition: 'f()', functions: 'function f(a) { return a; }' },
  {
    fault: 'a ring of calls',
    condition: 'f()',
    functions: 'function f() { return g(); } function g() { return f(); }',
  },
  {
    fault: 'a name that hides another',
    condition: 'true',
    functions: 'function f(database) { return true; }',
  },
])('names $fault', ({ condition, functions }) => {
  // Exactly one: a single fault must not be reported twice.
  expect(fileWith(condition, functions).problems).toHaveLength(1)
})
