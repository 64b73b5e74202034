/**
 * For Metro. A web export gathers every module that two routes share into one "common" chunk, and the page waits
 * for it: the first load would grow with each new feature. This takes that chunk off the page, and leaves its
 * address there instead. `src/shell/start/commonChunk.ts` fetches it before the first route that needs it.
 */
const { posix } = require('node:path')

const COMMON = /\/__common-\w+\.js$/

/** Named after the chunk, so that it changes whenever the chunk does and can be cached for as long. */
function pointerTo(common) {
  const name = JSON.stringify(posix.basename(common.filename))
  const filename = common.filename.replace('__common-', '__where-common-')
  return {
    type: 'js',
    filename,
    originFilename: filename,
    metadata: { isAsync: false, requires: [], modulePaths: [], paths: {} },
    source: `globalThis.COMMON_CHUNK_URL=new URL(${name},document.currentScript.src).href`,
  }
}

/** Expo fetches nothing for an `import()` of a module in the common chunk, since it takes that chunk to be there. */
function refuseImportsInto(common, entry, graph) {
  const inCommon = new Set(common.metadata.modulePaths)
  for (const path of entry.metadata.modulePaths) {
    for (const { absolutePath } of graph.dependencies.get(path).dependencies.values()) {
      if (!inCommon.has(absolutePath)) continue
      throw new Error(
        `${path} loads ${absolutePath} with import(), and other screens use it too. Load a file that nothing else imports.`,
      )
    }
  }
}

/** What belongs to one area of the business. A newcomer's first screen needs none of them. */
const OF_AN_AREA = /\/src\/(books\/(?!frame\/)|features\/(?!account\/|onboarding\/))/

/** One import in the shell is enough to bring an area, with all that it stands on, into the first load. */
function refuseAreasIn(entry, graph) {
  const inEntry = new Set(entry.metadata.modulePaths)
  for (const path of inEntry) {
    if (!OF_AN_AREA.test(path)) continue
    const importers = [...graph.dependencies.get(path).inverseDependencies].filter((each) =>
      inEntry.has(each),
    )
    if (importers.every((each) => OF_AN_AREA.test(each))) continue
    throw new Error(
      `${path} would be part of the first load, through ${importers}. What works behind the pages belongs in src/shell/runners/Runners.tsx, which is loaded later.`,
    )
  }
}

function withPointer(artifacts, graph) {
  const common = artifacts.find(({ filename }) => COMMON.test(filename))
  if (!common) return artifacts
  const entry = artifacts.find(({ metadata }) => metadata.requires?.includes(common.filename))
  refuseImportsInto(common, entry, graph)
  refuseAreasIn(entry, graph)

  const pointer = pointerTo(common)
  common.metadata.isAsync = true
  entry.metadata.requires = entry.metadata.requires.map((file) =>
    file === common.filename ? pointer.filename : file,
  )
  return [...artifacts, pointer]
}

module.exports = function withLateCommonChunk(config) {
  const serialize = config.serializer.customSerializer
  async function customSerializer(entryFile, preModules, graph, options) {
    const bundle = await serialize(entryFile, preModules, graph, options)
    return bundle.artifacts ? { ...bundle, artifacts: withPointer(bundle.artifacts, graph) } : bundle
  }
  // Expo knows its own serializer by the marks on it.
  config.serializer.customSerializer = Object.assign(customSerializer, serialize)
  return config
}
