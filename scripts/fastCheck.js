/**
 * Stands in for fast-check in tests. What is made up by chance is the same in every run, so that a change is never
 * refused for what was there before it. `SEED=any` makes up something new each time, and any number something else.
 */
const fc = require('../node_modules/fast-check/lib/cjs/fast-check.js')

const { SEED = '1' } = process.env
if (SEED !== 'any') fc.configureGlobal({ seed: Number(SEED) })

module.exports = fc
