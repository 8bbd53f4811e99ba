import { dirname, join } from 'node:path/posix'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

/** Forbids all ways to turn a text into markup or code: the texts of other users could contain scripts. */
const markup = [
  {
    selector: 'AssignmentExpression > MemberExpression.left[property.name=/^(innerHTML|outerHTML|srcdoc)$/]',
    message: 'Set textContent.',
  },
  { selector: 'Property[key.name=/^(innerHTML|outerHTML|srcdoc|allowHtml)$/]', message: 'Set a text.' },
  {
    selector:
      'CallExpression[callee.property.name=/^(insertAdjacentHTML|createContextualFragment|setHTMLUnsafe|parseHTMLUnsafe)$/]',
    message: 'Append a text.',
  },
  {
    selector: 'CallExpression[callee.object.name="document"][callee.property.name=/^write(ln)?$/]',
    message: 'Append a text.',
  },
]

/**
 * Forbids lookbehinds in regular expressions. Before iOS 16.4, a single lookbehind in shared code keeps all pages from
 * opening.
 */
const tooNew = [{ selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]', message: 'Not every phone knows lookbehinds.' }]

/** Browser features that src/ may use only through the shell. */
const phoneOnly = ['localStorage', 'sessionStorage', 'indexedDB', 'caches', 'Worker'].map((name) => ({
  name,
  message: 'Ask the shell.',
}))

/** Forbidden imports, each as [pattern of the importing files, pattern of the imported files, message]. */
const layers = [
  [
    /^src\/(config|services|sync\/areas)\//,
    /^src\/(components|view)\//,
    'What pages are made of knows the services, not the other way round.',
  ],
  [
    /^src\/(app|db|native|utils)\/|^src\/sync\/[^/]+$/,
    /^src\/(components|services|view)\//,
    'Services and pages know what they are made of, not the other way round.',
  ],
  [/^src\/(areas|components)\//, /^src\/view\//, 'What several pages share knows none of them.'],
  [/^src\/(components|view)\//, /^src\/db(\/|$)/, 'Ask a service.'],
]

/**
 * Whether a file imports from the `parts/` of other pages. A `parts/` folder belongs to the pages beside it, or to the
 * page whose name begins its parent folder's name.
 */
const isOfOthers = (file, target) => {
  const [, owner] = /^(src\/view\/.+?)\/parts\//.exec(target) ?? []
  return owner && !file.startsWith(`${owner}/`) && !owner.startsWith(file.replace('.vue', ''))
}

const imports = {
  create(context) {
    const file = context.filename.slice(import.meta.dirname.length + 1).replaceAll('\\', '/')
    const check = ({ source }) => {
      if (typeof source?.value !== 'string' || !/^(@\/|\.)/.test(source.value)) return
      const target = source.value.startsWith('@/') ? `src/${source.value.slice(2)}` : join(dirname(file), source.value)
      const message = isOfOthers(file, target)
        ? 'What pages share lies in components/ or services/.'
        : layers.find(([from, to]) => from.test(file) && to.test(target))?.[2]
      if (message) context.report({ node: source, message })
    }
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    }
  },
}

const attribute = (name) => `VAttribute[key.name="${name}"], VAttribute[key.argument.name="${name}"]`

export default tseslint.config(
  { ignores: ['dist/', 'node_modules/', '.data/', '.cache/'] },
  ...tseslint.configs.recommended,
  ...vue.configs['flat/essential'],
  {
    files: ['**/*.ts', '**/*.vue'],
    languageOptions: {
      parserOptions: { parser: tseslint.parser, projectService: true, extraFileExtensions: ['.vue'] },
    },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: { attributes: false } }],
      '@typescript-eslint/await-thenable': 'error',
      '@typescript-eslint/return-await': 'error',
      '@typescript-eslint/consistent-type-imports': 'error',
      'no-console': 'error',
      'no-eval': 'error',
      'no-new-func': 'error',
      'no-script-url': 'error',
      'no-restricted-syntax': ['error', ...markup, ...tooNew],
      'vue/no-v-html': 'error',
      // A component without an import draws nothing, and no compiler reports it. Those of the UI library are imported
      // automatically.
      'vue/no-undef-components': ['error', { ignorePatterns: ['^van-', '^Router'] }],
      'vue/no-restricted-syntax': [
        'error',
        ...markup,
        {
          selector: ['srcdoc', 'allow-html', 'innerhtml', 'inner-html'].map(attribute).join(),
          message: 'Show a text.',
        },
        {
          selector: `VElement[name=/^(van-field|textarea)$/] > VStartTag:not(:has(${attribute('maxlength')}, VAttribute[key.name="disabled"]))`,
          message: 'A field has a maxlength: MAX_TEXT_LENGTH or MAX_NUMBER_LENGTH, unless it takes less.',
        },
      ],
      'vue/multi-word-component-names': 'off',
    },
  },
  {
    files: ['src/**'],
    plugins: { house: { rules: { imports } } },
    rules: { 'house/imports': 'error', 'no-restricted-globals': ['error', ...phoneOnly] },
  },
  { files: ['server/**', 'scripts/**', 'tests/**'], rules: { 'no-console': 'off' } },
  {
    files: ['**/*.test.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: 'CallExpression[callee.object.name="vi"][callee.property.name="mock"][arguments.length=1]',
          message: 'Name what stands in its place: the last file in the same worker may have left another mock there.',
        },
      ],
      'no-script-url': 'off',
      'house/imports': 'off',
      'no-restricted-globals': 'off',
    },
  },
)
