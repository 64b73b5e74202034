/*
 * Walks a real stack of three routes to check when a page whose record is null is stepped over.
 */
import { act } from '@testing-library/react-native'
import { router, Stack } from 'expo-router'
import { renderRouter } from 'expo-router/testing-library'

import { createCell, useCell } from '@/store/base/cell'
import { useStepOverGone } from './useStepOverGone'

/**
 * Kept outside the page, so that the record can be deleted while another page covers it.
 */
const record = createCell<object | null>({})

function RecordPage() {
  useStepOverGone(useCell(record))
  return null
}

it('leads back past a page whose record was deleted further on, and stays on one that a link has opened', () => {
  const blank = () => null
  const app = renderRouter(
    { _layout: () => <Stack />, suppliers: blank, purchases: RecordPage, purchase: blank },
    { initialUrl: '/suppliers' },
  )
  act(() => router.push('/purchases'))
  act(() => router.push('/purchase'))
  act(() => router.back())
  expect(app.getPathname()).toBe('/purchases')

  // Focus returns with `wasAway` true and the record null, so one `back` passes two pages.
  act(() => router.push('/purchase'))
  act(() => record.set(null))
  act(() => router.back())
  expect(app.getPathname()).toBe('/suppliers')

  // The record is still null, but a newly opened page has not been away, so it stays.
  act(() => router.push('/purchases'))
  expect(app.getPathname()).toBe('/purchases')
})
