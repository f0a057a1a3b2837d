// `@ionic/vue` is a single module: whatever any screen uses of it would load at the start of the app. In the
// build, each component becomes a module of its own, which loads with the first screen that shows it.
export function ionicPieces() {
  return {
    name: 'ionic-pieces',
    apply: 'build',
    enforce: 'post',

    async transform(code, id) {
      if (id.includes('node_modules') || !code.includes('@ionic/vue')) return
      const { id: whole } = await this.resolve('@ionic/vue', id)
      const split = (_, names) =>
        names
          .split(',')
          .map((name) => name.trim())
          .filter(Boolean)
          .map((name) => {
            const [component] = name.split(' ')
            return `import { ${name} } from '${component.startsWith('Ion') ? `${whole}?${component}` : whole}'`
          })
          .join(';')
      return { code: code.replace(/import\s*\{([^}]*)\}\s*from\s*['"]@ionic\/vue['"]/g, split), map: null }
    },
  }
}
