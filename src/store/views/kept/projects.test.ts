/*
 * Checks figures that are mended from change to change against the same figures worked out afresh.
 * Random steps write records to the store and, at some of them, read both views; `fromNothing`
 * then computes the expected maps straight from the core functions. The views keep their state
 * between the steps of a run, so the order of writes and reads is part of what is tried.
 */
import fc from 'fast-check'

import { fundInputsOf } from '@/core/projects/fund/fundCostLines'
import { fundFigures, projectFiguresWithFunding } from '@/core/projects/fund/fundFigures'
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { RANDOM_RECORDS } from '@/core/projects/testing/randomRecords'
import type { StoredRecord } from '@/core/records/record'
import { rewritten } from '@/core/records/testing/rewritten'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { getData, publishData, publishRows, replaceData } from '@/store/state/snapshot'
import { useCustomerFunds } from '@/store/views/funds'
import { useProjectsFigures } from '@/store/views/projects'
import { PROJECT_LISTS } from './projects'

const NAMES = Object.keys(RANDOM_RECORDS) as (keyof typeof RANDOM_RECORDS)[]

const anyWrite = fc.oneof(
  ...NAMES.map((name) =>
    fc.record({
      name: fc.constant(name),
      put: fc.array<StoredRecord>(RANDOM_RECORDS[name], { maxLength: 2 }),
      removed: fc.array(fc.constantFrom(...'abc'), { maxLength: 1 }),
    }),
  ),
)

/** The projects' figures and their funds, from books of which nothing is remembered. */
function fromNothing() {
  // The copy shares no object with the store, so nothing remembered by an object's identity can be
  // found for it.
  const books = structuredClone(getData())
  const projects = (books.projects ?? []).map((project) => ({
    project,
    inputs: fundInputsOf(books, project.id),
  }))
  // Not narrowed by customer, though the test reads the funds of `customer-1` alone: both agree
  // only while every funded project drawn is that customer's.
  const funded = projects.filter(({ project }) => isClientFunded(project))
  return [
    new Map(projects.map(({ project, inputs }) => [project.id, projectFiguresWithFunding(project, inputs)])),
    new Map(funded.map(({ project, inputs }) => [project.id, fundFigures(project, inputs.contract, inputs)])),
  ]
}

it('shows the figures that would be worked out from nothing, whatever was written', () => {
  // A step without a look lets writes pile up, so the next reading has to span several versions of
  // the lists at once.
  const anyStep = fc.record({ writes: fc.array(anyWrite, { maxLength: 3 }), isLookedAt: fc.boolean() })
  fc.assert(
    fc.property(fc.array(anyStep, { minLength: 2, maxLength: 20 }), (steps) => {
      replaceData({})
      publishData({
        ...Object.fromEntries(PROJECT_LISTS.map((name) => [name, []])),
        settings: { ...DEFAULT_SETTINGS, businessType: 'contracting' },
      })
      for (const { writes, isLookedAt } of steps) {
        // The list is read again for each write, so a second write to the same name builds on the
        // first.
        for (const { name, ...change } of writes)
          publishRows(name, rewritten<StoredRecord>(getData()[name] ?? [], change))
        if (isLookedAt)
          expect([useProjectsFigures.read(), useCustomerFunds.read('customer-1')]).toEqual(fromNothing())
      }
    }),
    { numRuns: 500 },
  )
})
