// `npm start`: the app in the browser, with a demo school behind it. Works on a fresh clone.
import { ensurePackages, run } from './prepare.js'

ensurePackages()
run('npx', ['vite', ...process.argv.slice(2)])
