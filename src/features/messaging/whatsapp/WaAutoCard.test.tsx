/*
 * Runs the WhatsApp card of a customer and of his project against a test business. Each test fills
 * the store, draws the card and finds its parts by role, name or text; those that press something
 * also look at what was stored. The card is fed from the store, so a write draws it anew, as on
 * the real pages.
 */
import { act, fireEvent, renderAsync, screen } from '@testing-library/react-native'

import type { CustomerRecord } from '@/core/parties/parties'
import type { Project } from '@/core/projects/project'
import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { kv } from '@/platform/device/kv'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { getData, useRecord } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { WaAutoCard } from './WaAutoCard'

/**
 * Five days differ from the 3 that a business without a stored policy gets, so a 5 on the card
 * must come from these settings.
 */
const BUSINESS = { before: 5, onDue: true, overdueEvery: 7, overdueMax: 4 }

const customer = () => getData().customers?.[0]

/** As the pages draw it: with the records that the store holds. */
function Card({ ofProject }: { ofProject?: boolean }) {
  // Hooks may not be called conditionally, so the project is looked up without an id when the card
  // is the customer's.
  const stored = useRecord('customers', 'salem')
  const project = useRecord('projects', ofProject ? 'villa' : undefined)
  return stored && <WaAutoCard customer={stored} project={project ?? undefined} />
}

/**
 * Giving a project, even an empty `{}`, draws the project's card. The villa is in the store either
 * way.
 */
async function open(fields: Partial<CustomerRecord> = {}, project?: Partial<Project>): Promise<void> {
  await openTestBusiness({
    settings: { whatsappReminders: BUSINESS },
    customers: [aCustomer({ id: 'salem', phone: '0912345678', ...fields })],
    projects: [aProject({ id: 'villa', customerId: 'salem', ...project })],
  })
  // Has to come before the render, since the card draws nothing while there is no WhatsApp.
  kv.set(PRETENDED_WHATSAPP, 'on')
  await renderAsync(<Card ofProject={project !== undefined} />)
}

async function tap(role: 'button' | 'switch', name: string): Promise<void> {
  fireEvent.press(screen.getByRole(role, { name }))
  // The press does not wait for its write, so the test does, inside `act` so that the redraw is
  // done too.
  await act(writesAnswered)
}

it('begins his own timing from the one that he had, and forgets it again', async () => {
  await open()
  await tap('button', 'خاص به')
  expect(customer()?.waAuto).toEqual({ reminders: BUSINESS })
  await tap('switch', 'يوم الموعد')
  expect(customer()?.waAuto?.reminders?.onDue).toBe(false)
  await tap('button', 'الإعداد العام')
  // `toHaveProperty` also finds a key that holds undefined, so this demands that the key itself is
  // gone.
  expect(customer()).not.toHaveProperty('waAuto')
  expect(await screen.findByText(/^قبل الموعد بـ5 أيام، ويوم الموعد/)).toBeOnTheScreen()
})

it('stops all that reaches him, and lets it go on', async () => {
  await open()
  await tap('switch', 'كل رسائل واتساب له')
  expect(screen.queryByRole('switch', { name: 'كل رسائل واتساب له' })).toBeNull()
  await tap('button', 'أعد تشغيل الرسائل له')
  expect(customer()).not.toHaveProperty('whatsappOptOut')
  expect(await screen.findByRole('switch', { name: 'كل رسائل واتساب له' })).toBeOnTheScreen()
})

it('lets a project follow its customer', async () => {
  // The business says 5 days and the customer 1, so the single day below shows whom the project
  // follows.
  await open({ waAuto: { reminders: { before: 1 } } }, {})
  expect(screen.getByRole('button', { name: 'مثل الزبون' })).toBeOnTheScreen()
  expect(screen.getByText(/^قبل الموعد بيوم،/)).toBeOnTheScreen()
  expect(screen.queryByText('ما أرسلته سابرل له')).toBeNull()
  await tap('switch', 'رسائل تلقائية لهذا المشروع')
  expect(getData().projects?.[0]?.waAuto).toEqual({ off: true })
})

it('hides the timing of a project whose customer is sent nothing, and keeps its own switch', async () => {
  await open({ waAuto: { off: true } }, {})
  expect(screen.getByText(/^الرسائل التلقائية موقوفة لهذا الزبون كله/)).toBeOnTheScreen()
  expect(screen.queryByText('توقيت التذكير')).toBeNull()
  // The customer's `off` silences the project without touching its own switch, which still stands
  // on.
  expect(screen.getByRole('switch', { name: 'رسائل تلقائية لهذا المشروع' })).toBeChecked()
})

it('is only read by whoever may not change the settings', async () => {
  await open({ waAuto: { reminders: { before: 2 } } })
  // The first render was by someone who may change the settings, so the card is taken down before
  // the role changes.
  await screen.unmountAsync()
  await continueAs('cashier')
  await renderAsync(<Card />)
  expect(screen.getByText('الرسائل التلقائية تعمل')).toBeOnTheScreen()
  expect(screen.getByText(/^قبل الموعد بيومين/)).toBeOnTheScreen()
  expect(await screen.findByText('لم يُرسل له شيء بعد.')).toBeOnTheScreen()
  expect(screen.queryAllByRole('switch')).toEqual([])
  expect(screen.queryAllByRole('button')).toEqual([])
})
