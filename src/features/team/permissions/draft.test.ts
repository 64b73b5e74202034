/*
 * Checks two sides of editing a member's permissions: what a draft asks to save, and which jobs it
 * may offer. Each change case builds a member from the fixture, derives his draft, lays an edit
 * over it and hands both to `changesOf`. The job cases read only the values of the options, so
 * labels may change freely.
 */
import { capabilitiesOf } from '@/core/team/capabilities'
import { aMembership } from '@/core/team/testing/fixtures'
import { changesOf, draftOf, jobOptionsFor } from './draft'

/**
 * The fixture's member needs this same role, or going back to these flags would not come out as
 * empty grants.
 */
const ofRole = capabilitiesOf('cashier')

// An empty `grants` or an empty `job` among the expected changes is a real change that takes away
// what was stored. A key that is absent leaves the stored value alone.
it.each([
  {
    what: 'a switch turned on',
    stored: {},
    edit: { flags: { ...ofRole, seeReports: true } },
    changes: { grants: { seeReports: true } },
  },
  {
    what: 'stored grants that say nothing',
    stored: { grants: { sell: true, wipeLedger: true } },
    edit: {},
    changes: {},
  },
  {
    what: 'grants stored in another order',
    stored: { grants: { seeCost: true, sell: false } },
    edit: {},
    changes: {},
  },
  {
    what: 'the way back to the role',
    stored: { grants: { sell: false } },
    edit: { flags: ofRole },
    changes: { grants: {} },
  },
  { what: 'a job taken away', stored: { job: 'driver' }, edit: { job: '' }, changes: { job: '' } },
] as const)('finds what to save for $what', ({ stored, edit, changes }) => {
  const member = aMembership(stored)
  // The edit is spread last and replaces whole fields, so its `flags` must be a full set; that is
  // why the first case spreads `ofRole`.
  expect(changesOf(member, { ...draftOf(member), ...edit })).toEqual(changes)
})

// The order counts too: options follow `JOB_OPTIONS`, with "no job" first.
it.each([
  { job: undefined, modules: [], options: [''] },
  { job: 'driver', modules: [], options: ['', 'driver'] },
  { job: undefined, modules: ['salesReps'], options: ['', 'rep'] },
  { job: undefined, modules: ['menu'], options: ['', 'cashier', 'waiter', 'kitchen', 'driver'] },
] as const)('offers $options for the job $job under the modules $modules', ({ job, modules, options }) => {
  expect(jobOptionsFor(aMembership({ job }), modules).map(({ value }) => value)).toEqual(options)
})
