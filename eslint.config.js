import { dirname, join, relative } from 'node:path'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

/** What others have written stays text: nothing turns it into markup or code. */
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

/** One of them in the code that all pages share, and no page opens on an iPhone before iOS 16.4. */
const tooNew = [{ selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]', message: 'Not every phone knows lookbehinds.' }]

/** The application asks the shell for them. */
const phoneOnly = ['localStorage', 'sessionStorage', 'indexedDB', 'caches', 'Worker'].map((name) => ({
  name,
  message: 'Ask the shell.',
}))

/** Who doesn't know whom. */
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

/** What lies in `parts/` belongs to the pages beside it, or to the page with whose name its folder begins. */
const isOfOthers = (file, target) => {
  const [, owner] = /^(src\/view\/.+?)\/parts\//.exec(target) ?? []
  return owner && !file.startsWith(`${owner}/`) && !owner.startsWith(file.replace('.vue', ''))
}

const imports = {
  create(context) {
    const file = relative(import.meta.dirname, context.filename)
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
      // A component that nobody imports draws nothing, and no compiler says so. Those of the kit come by themselves.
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
          message: 'A field has a maxlength: LONGEST_TEXT or LONGEST_NUMBER, unless it takes less.',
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
