// The code of the start is cut by hand. Left to itself, the bundler makes a chunk for each set of screens that
// share a module: every new screen would cut the start into more and smaller files, which compress worse.
import { resolve } from 'node:path'

const entry = ['src/app/main.ts']
const login = ['src/screens/login/LoginPage.ts', 'src/screens/login/LoginPage.vue']
const home = ['src/app/homeScreens.ts']

let needs

/** "shell" for every start, "frame" for what login and home both draw, "home" for the tabs with the home tab. */
function chunkOf(id, graph) {
  // The entry awaits the first screen, whose chunk could never finish importing a chunk that holds the entry.
  if (/(index\.html|src\/app\/main\.ts)$/.test(id)) return null
  needs ??= { entry: importsOf(entry, graph), login: importsOf(login, graph), home: importsOf(home, graph) }
  if (needs.entry.has(id)) return 'shell'
  if (needs.home.has(id)) return needs.login.has(id) ? 'frame' : 'home'
  return null
}

/** The files, and all that they import statically. */
function importsOf(files, graph) {
  const found = new Set(files.map((file) => resolve(file).replaceAll('\\', '/')))
  for (const id of found) {
    for (const imported of graph.getModuleInfo(id).importedIds) if (isUsed(imported, id)) found.add(imported)
  }
  return found
}

// The graph is that before tree shaking, where each piece of `@ionic/vue` still imports all Ionic components.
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
    // What the shell takes from Ionic's barrel module is known only after tree shaking.
    { name: 'ionic', tags: ['$initial'], test: (id) => id.includes('@ionic/core/') },
    { name: chunkOf, debugName: 'start' },
  ],
}
