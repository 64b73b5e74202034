/*
 * Takes one mounted hook through a first read, a send, a failed refetch and a change of customer,
 * each step starting from the state that the last one left. The spy lets requests through, except
 * for the single answer queued before the refetch.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'

import { aCustomer } from '@/core/sales/testing/fixtures'
import { kv } from '@/platform/device/kv'
import * as service from '@/platform/service'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useWaMessages } from './useWaMessages'
import { sendViaWhatsApp } from './whatsapp'

const request = jest.spyOn(service, 'sendToService')

it('reads an open list again after every message, and keeps its rows meanwhile', async () => {
  await openTestBusiness({ customers: [aCustomer({ id: 'salem', phone: '0912345678' })] })
  kv.set(PRETENDED_WHATSAPP, 'on')
  const { result, rerender } = renderHook(useWaMessages, { initialProps: { customerId: 'salem' } })
  expect(result.current).toMatchObject({ messages: undefined, loading: true })
  await waitFor(() => expect(result.current).toMatchObject({ messages: [], loading: false }))

  // Nobody calls refetch here: a successful send raises waSends, which is part of the hook's
  // request key.
  await act(async () => void (await sendViaWhatsApp('statement', 'salem')))
  await waitFor(() => expect(result.current.messages).toHaveLength(1))

  request.mockResolvedValueOnce(new Response('{}', { status: 500 }))
  act(result.current.refetch)
  // The key's count has gone from 1 to 2, so the held answer no longer settles the request, but
  // its list still matches and the rows stay.
  expect(result.current).toMatchObject({ messages: [{ docId: 'salem' }], loading: true })
  await waitFor(() => expect(result.current.error).toBeDefined())
  expect(result.current.messages).toHaveLength(1)

  rerender({ customerId: 'other' })
  // Rows and error belong to salem's list, so both vanish in this very render, before any new
  // answer.
  expect(result.current).toMatchObject({ messages: undefined, loading: true, error: undefined })
  await waitFor(() => expect(result.current.messages).toEqual([]))
})
