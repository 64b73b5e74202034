/**
 * Jest's phone preset prefers `.native` files. Our own modules are tested through their browser
 * and built-in twins instead, so for them the phone's endings are left out.
 */
const { join } = require('node:path')
const resolveForPhone = require('@react-native/jest-preset/jest/resolver')

const SRC = join(__dirname, '..', 'src')
const PHONE_ENDING = /^\.(native|android|ios)\./

module.exports = (request, options) => {
  const isOurs = request.startsWith(SRC) || (request.startsWith('.') && options.basedir.startsWith(SRC))
  if (!isOurs) return resolveForPhone(request, options)
  const extensions = options.extensions?.filter((ending) => !PHONE_ENDING.test(ending))
  return options.defaultResolver(request, { ...options, extensions })
}
