/*
 * Runs the page of WhatsApp settings against a test business, flipping switches by their names and
 * comparing both the page and the stored settings. The helper `open` turns the pretended WhatsApp
 * on; the last test goes without it to see the page of a build that sends nothing.
 */
import { act, fireEvent, renderAsync, screen } from '@testing-library/react-native'

import { notifyOf } from '@/core/settings/notifications'
import type { StoredSettings } from '@/core/settings/settings'
import { kv } from '@/platform/device/kv'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { WhatsAppSettings } from './WhatsAppSettings'

async function open(settings: StoredSettings = {}): Promise<void> {
  await openTestBusiness({ settings })
  kv.set(PRETENDED_WHATSAPP, 'on')
  await renderAsync(<WhatsAppSettings />)
}

/**
 * Gives null for a switch that is not drawn, where `getByRole` in `flip` would throw.
 */
const row = (name: string) => screen.queryByRole('switch', { name })

async function flip(name: string): Promise<void> {
  fireEvent.press(screen.getByRole('switch', { name }))
  await act(writesAnswered)
}

it('turns automatic messages on with the usual timing, and stores the defaults along', async () => {
  await open()
  expect(row('فاتورة بيع')).toBeNull()
  await flip('أرسل تلقائيًا')
  // One flip stores the defaults of the other switches too.
  expect(getData().settings?.notify).toEqual({ ...notifyOf({}), waAutoOn: true })
  expect(screen.getByRole('switch', { name: 'فاتورة بيع' })).toBeChecked()
  expect(row('خروج طلب التوصيل')).toBeNull()
  expect(screen.getByText('قبل الموعد بـ3 أيام')).toBeOnTheScreen()

  await flip('يوم الموعد')
  // Only the due day was flipped, yet the whole policy is stored.
  expect(getData().settings?.whatsappReminders).toEqual({
    before: 3,
    onDue: false,
    overdueEvery: 7,
    overdueMax: 4,
  })
})

it('hides the timing with its reminder, and keeps what was chosen', async () => {
  const whatsappReminders = { before: 1 }
  await open({ notify: { waAutoOn: true }, whatsappReminders })
  expect(screen.getByText('قبل الموعد بيوم')).toBeOnTheScreen()
  await flip('تذكير بالاستحقاق')
  expect(screen.queryByText('توقيت التذكير')).toBeNull()
  // Still just `before`: the fields filled in for display are not written back when the reminder
  // is turned off.
  expect(getData().settings?.whatsappReminders).toEqual(whatsappReminders)
})

it('promises nothing where no server sends anything', async () => {
  await openTestBusiness()
  await renderAsync(<WhatsAppSettings />)
  expect(screen.getByText('لا يُرسل شيء وحده')).toBeOnTheScreen()
  expect(screen.queryAllByRole('switch')).toEqual([])
})
