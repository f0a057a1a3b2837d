import js from '@eslint/js'
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'
import { layers } from './tools/layers.js'

const code = '=/_(no|code|id|number)$/'
const comparedCodes = {
  selector: `BinaryExpression[operator=/^[!=]==$/]:matches([left.name${code}], [left.property.name${code}], [right.name${code}], [right.property.name${code}]):not([left.type=Literal], [right.type=Literal], [right.name=/^undefined$/])`,
  message: 'Use `isSameText`: a server may send a code as a text in one table, and as a number in another.',
}

export default ts.config(
  { ignores: ['dist', 'android', 'ios', 'test-results'] },
  js.configs.recommended,
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  prettier,
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
  },
  {
    languageOptions: { globals: { process: 'readonly', console: 'readonly' } },
    plugins: { campus: { rules: { layers } } },
    rules: {
      'campus/layers': 'error',
      'no-undef': 'off', // TypeScript checks this
      'no-eval': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      'vue/multi-word-component-names': 'off',
      'vue/no-mutating-props': 'off', // a view writes the user's input into its `screen` prop
      'vue/require-default-prop': 'off',
      'vue/no-deprecated-slot-attribute': 'off', // Ionic's web components use native slots
    },
  },
  {
    // Neither the compiler nor a unit test reliably finds a forgotten `await`.
    files: ['{src,school,journeys,worlds}/**/*.{ts,vue}'],
    languageOptions: { parserOptions: { projectService: true, extraFileExtensions: ['.vue'] } },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
    },
  },
  {
    files: ['src/**'],
    ignores: ['**/*.test.ts', 'src/testing/**'],
    rules: {
      'no-restricted-syntax': ['error', comparedCodes],
      'vue/no-restricted-syntax': ['error', comparedCodes],
    },
  },
  {
    files: ['src/screens/**', 'src/campus/**'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        comparedCodes, // this list replaces the one above
        {
          selector:
            'CallExpression[callee.property.name=/^(post|select|selectRx|write)$/] > ObjectExpression > Property[key.name="serviceName"]',
          message: 'Use `reading`, `adding`, `changing` or `deleting`: they check the column names.',
        },
        {
          selector:
            ':matches(CallExpression[callee.name=/^(input|textarea|text|paragraph|note|\\w*select|yesOrNo|date|datetime|time|finder|users?|pictures?)$/i] > Literal:first-child, Property[key.name="label"] > Literal)[value=/^[a-z]\\w*$/]',
          message: 'Users read this label: write a text, not the name of a column.',
        },
      ],
    },
  },
)
