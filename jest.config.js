const plugins = [require.resolve('./scripts/jestImport')]

const shared = {
  roots: ['<rootDir>/src'],
  resolver: '<rootDir>/scripts/jestResolver.js',
  moduleNameMapper: { '^@/(.*)$': '<rootDir>/src/$1', '^fast-check$': '<rootDir>/scripts/fastCheck.js' },
}

/** Tests that draw nothing (`.test.ts`) run in plain Node, which starts many times faster. */
const logic = {
  ...shared,
  displayName: 'logic',
  testMatch: ['**/*.test.ts'],
  transform: {
    '\\.[jt]sx?$': ['babel-jest', { plugins, caller: { name: 'metro', platform: 'web', isServer: true } }],
  },
}

const screens = {
  ...shared,
  displayName: 'screens',
  preset: 'jest-expo/android',
  testMatch: ['**/*.test.tsx'],
  setupFilesAfterEnv: ['<rootDir>/scripts/jestScreens.js'],
  transform: {
    '\\.[jt]sx?$': [
      'babel-jest',
      { plugins, caller: { name: 'metro', bundler: 'metro', platform: 'android' } },
    ],
  },
}

module.exports = {
  projects: [logic, screens],
  // Only reached when something is broken: a busy machine must not reach it. The histories that are made up by chance
  // take a minute there, and the first route that a run renders is compiled for some 20 s.
  testTimeout: 180_000,
  // A worker grows with every file. Near a gigabyte it takes longer to end than Jest waits, and is called a leak.
  workerIdleMemoryLimit: '200MB',
}
