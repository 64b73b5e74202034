/*
 * Checks the form of the attachment failure sentences and the fallback for unknown codes.
 */
import { DOCUMENT_ERRORS, documentErrorText } from './documentErrors'

it('has a sentence for every failure, and one for those that it does not know', () => {
  for (const sentence of Object.values(DOCUMENT_ERRORS)) expect(sentence).toMatch(/^[\u0600-\u06ff].*\.$/)
  // Plain objects inherit `toString`, so indexing the table directly would find a function here.
  expect(documentErrorText('toString')).toBe(DOCUMENT_ERRORS.server)
})
