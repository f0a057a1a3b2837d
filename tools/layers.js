// The linter rule for imports between layers: which folder may use which.
import { dirname, relative, resolve, sep } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = resolve(dirname(fileURLToPath(import.meta.url)), '..')

const mayUse = {
  'src/app': ['src/screens', 'src/campus', 'src/runtime', 'src/ui', 'src/backend', 'src/device'],
  'src/screens': ['src/campus', 'src/runtime', 'src/ui', 'src/backend', 'src/device'],
  'src/campus': ['src/runtime', 'src/ui', 'src/backend', 'src/device'],
  'src/runtime': ['src/ui', 'src/backend', 'src/device'],
  'src/ui': ['src/backend', 'src/device'],
  'src/backend': ['src/device'],
  'src/device': [],
  'src/testing': ['src/campus', 'src/runtime', 'src/ui', 'src/backend', 'src/device'],
  school: [],
  journeys: ['school'],
}

const layerOf = (file) =>
  Object.keys(mayUse).find((layer) => relative(root, file).startsWith(layer.replaceAll('/', sep) + sep))

// Areas of screens may not import each other: screens open each other by name.
const areaOf = (file) => relative(root, file).split(sep)[2]

const isTest = (file) => file.endsWith('.test.ts') && layerOf(file).startsWith('src/')

export const layers = {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const from = layerOf(context.filename)
    const check = (node) => {
      const path = node.source?.value
      if (!from || typeof path !== 'string' || !path.startsWith('.')) return
      const target = resolve(dirname(context.filename), path)
      const to = layerOf(target)
      if (to === 'src/testing' && from !== to) {
        if (!isTest(context.filename)) context.report({ node, message: 'Only tests may use src/testing.' })
      } else if (to && to !== from && !mayUse[from].includes(to)) {
        context.report({ node, message: `${from} may not use ${to}.` })
      }
      if (from === 'src/screens' && to === from && areaOf(target) !== areaOf(context.filename)) {
        context.report({ node, message: 'Screens of other areas are opened by name, not imported.' })
      }
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    }
  },
}
