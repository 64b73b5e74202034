/*
 * Checks the count behind the switch through nesting and failure.
 */
import { isReplacingBooks, whileReplacingBooks } from './replacingBooks'

it('stays on through a wipe inside a restore, and goes off when the restore fails', async () => {
  const restore = whileReplacingBooks(async () => {
    await whileReplacingBooks(async () => {})
    // The inner wipe has brought the count from 2 back to 1; the message carries that reading out.
    throw new Error(`replacing: ${isReplacingBooks()}`)
  })
  await expect(restore).rejects.toThrow('replacing: true')
  expect(isReplacingBooks()).toBe(false)
})
