import * as icons from 'ionicons/icons'

// `ionicons/icons` is a single module: the first screen that shows an icon would load the icons of all screens. In the
// build, this plug-in replaces the import in each module with the icons that the module uses.
export function inlineIcons() {
  return {
    name: 'inline-icons',
    apply: 'build',
    enforce: 'post',

    transform(code, id) {
      if (id.includes('node_modules') || !code.includes('ionicons/icons')) return
      const inline = (_, names) =>
        [...names.matchAll(/(\w+)(?:\s+as\s+(\w+))?/g)]
          .map(([, name, alias = name]) => {
            if (!icons[name]) this.error(`there is no icon "${name}"`)
            return `const ${alias} = ${JSON.stringify(icons[name])};`
          })
          .join('')
      return {
        code: code.replace(/import\s*\{([^}]*)\}\s*from\s*['"]ionicons\/icons['"]/g, inline),
        map: null,
      }
    },
  }
}
