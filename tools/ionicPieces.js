// `@ionic/vue` is a single module: the app would load the components of all screens at its start. In the build, this
// plug-in makes each component a module of its own, which loads with the first screen that shows it.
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
