/*
 * Lays stored documents over the defaults and names for each only what must differ from them, so a
 * changed default needs no change here.
 */
import { DEFAULT_SETTINGS, mergeSettings } from './settings'

// Every plain object inherits a `constructor`, so a bare lookup by template name would find one.
it.each([
  { document: 'that is missing', stored: undefined, differs: {} },
  { document: 'without payment methods', stored: { paymentMethods: [] }, differs: {} },
  {
    document: 'with an unknown template and key',
    stored: { template: 'constructor', key: 'x' },
    differs: {},
  },
  {
    document: 'with keys without a value',
    stored: JSON.parse('{"decimals":null,"theme":null}'),
    differs: {},
  },
  {
    document: 'with values that are zero, off or unknown',
    stored: { decimals: 0, showStamp: false, template: 'form', addedLater: 1 },
    differs: { decimals: 0, showStamp: false, template: 'form', addedLater: 1 },
  },
  {
    document: 'with a part of a theme',
    stored: { theme: { font: 'cairo' } },
    differs: { theme: { preset: 'palm', mode: 'system', font: 'cairo' } },
  },
])('reads a document $document over the defaults', ({ stored, differs }) => {
  // Strict, so that a key left behind with undefined, such as `restoring`, fails too.
  expect(mergeSettings(stored)).toStrictEqual({ ...DEFAULT_SETTINGS, ...differs })
})
