import type * as QuickCrypto from 'react-native-quick-crypto'

import type * as Pbkdf2 from './pbkdf2'

export const pbkdf2: typeof Pbkdf2.pbkdf2 = (password, salt, rounds) =>
  new Promise((resolve, reject) => {
    // Loaded at the first password: the package is large, and most starts of the app check none.
    const native: typeof QuickCrypto = require('react-native-quick-crypto')
    native.pbkdf2(password, salt, rounds, 32, 'sha256', (error, key) => (key ? resolve(key) : reject(error)))
  })
