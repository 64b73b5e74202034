// The native halves of the packages that move things have no phone to run on.
require('react-native-gesture-handler/jestSetup')
jest.mock('react-native-worklets', () => require('react-native-worklets/lib/module/mock'))
jest.mock('react-native-safe-area-context', () => require('react-native-safe-area-context/jest/mock').default)
require('react-native-reanimated').setUpTests()

// The library lets timers run before it takes a screen down, and one that fell due would redraw it outside `act`.
afterEach(require('@testing-library/react-native/pure').cleanupAsync)
