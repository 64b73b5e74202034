/*
 * Renders a titled list while loading, empty and filled, and compares all its visible text in
 * order. The list component is swapped for React Native's own, which draws rows without measuring.
 */
import { render, screen } from '@testing-library/react-native'

import { Text } from '@/ui/text/Text'
import { PanelList } from './PanelList'

// A list that measures its rows draws none where nothing has a size.
jest.mock('@shopify/flash-list', () => ({
  FlashList: require('react-native').FlatList,
  useFlashListContext: jest.fn(),
}))

const NAMES = ['سالم', 'هدى']

const list = (names: string[] | undefined) => (
  <PanelList
    rows={names}
    keyOf={(name) => name}
    panel={{ title: 'كل الزبائن' }}
    empty={<Text>لا يوجد زبائن بعد</Text>}
  >
    {(name) => <Text>{name}</Text>}
  </PanelList>
)

// Undefined rows mean loading, so no count is expected, while an empty array counts as '0'.
it.each([
  { state: 'loading', names: undefined, shows: ['جارٍ التحميل…'] },
  { state: 'empty', names: [], shows: ['0', 'لا يوجد زبائن بعد'] },
  { state: 'filled', names: NAMES, shows: ['2', ...NAMES] },
])('a panel that is $state keeps its head, and says what it holds', ({ names, shows }) => {
  render(list(names))
  // Children may be a string, a number or an array of pieces, so each is flattened and joined.
  const texts = screen.getAllByText(/./).map(({ props }) => [props.children].flat().join(''))
  // Strips the invisible direction marks, which would otherwise fail the comparison.
  expect(texts.map((text) => text.replace(/[\u2066-\u2069]/g, ''))).toEqual(['كل الزبائن', ...shows])
})
