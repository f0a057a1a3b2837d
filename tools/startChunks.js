// Defines the chunks that the app loads at its start. By default the bundler makes a chunk for each set of screens that
// share a module: every new screen would split the start into more and smaller files, which compress worse.
import { resolve } from 'node:path'

const entry = ['src/app/main.ts']
const login = ['src/screens/login/LoginPage.ts', 'src/screens/login/LoginPage.vue']
const home = ['src/app/homeScreens.ts']

let needs

/**
 * Returns the chunk of a module: "shell" if every start needs it, "frame" if both login and home do, "home" if only
 * home does.
 */
function chunkOf(id, graph) {
  // The entry module must stay out of these chunks. It awaits the first screen, which would wait for it: a deadlock.
  if (/(index\.html|src\/app\/main\.ts)$/.test(id)) return null
  needs ??= { entry: importsOf(entry, graph), login: importsOf(login, graph), home: importsOf(home, graph) }
  if (needs.entry.has(id)) return 'shell'
  if (needs.home.has(id)) return needs.login.has(id) ? 'frame' : 'home'
  return null
}

/** Returns the files, and everything that they import statically. */
function importsOf(files, graph) {
  const found = new Set(files.map((file) => resolve(file).replaceAll('\\', '/')))
  for (const id of found) {
    for (const imported of graph.getModuleInfo(id).importedIds) if (isUsed(imported, id)) found.add(imported)
  }
  return found
}

// The graph is not tree-shaken yet: each piece of `@ionic/vue` still imports all Ionic components.
function isUsed(imported, importer) {
  if (!importer.includes('@ionic/vue/')) return true
  if (!/(@ionic\/core|ionicons)\//.test(imported)) return true
  const tag = importer
    .split('?')[1]
    ?.replace(/\B[A-Z]/g, '-$&')
    .toLowerCase()
  return imported.endsWith(`/${tag}.js`)
}

export const startChunks = {
  includeDependenciesRecursively: false,
  groups: [
    // The bundler knows only after tree shaking which parts of Ionic's barrel module the shell uses.
    { name: 'ionic', tags: ['$initial'], test: (id) => id.includes('@ionic/core/') },
    { name: chunkOf, debugName: 'start' },
  ],
}
