/*
 * Lints the sources with the recommended TypeScript rules, Vue's essential ones and the project's
 * own layering rule, which comes in as an inline plugin named `house`. Where entries set the same
 * rule, the later one wins, so the project's own settings stand last.
 */
import vue from 'eslint-plugin-vue'
import typescript from 'typescript-eslint'
import layers from './scripts/layers.js'

/**
 * `no-floating-promises` needs type information, which `projectService` supplies. Vue files take
 * part only because their script blocks are handed to the TypeScript parser and `.vue` is named as
 * an extra extension.
 */
export default typescript.config(
  { ignores: ['dist', '.cache', 'android', 'ios'] },
  typescript.configs.recommended,
  vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: typescript.parser } } },
  {
    files: ['**/*.{ts,vue}'],
    languageOptions: { parserOptions: { projectService: true, extraFileExtensions: ['.vue'] } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  {
    plugins: { house: { rules: { layers } } },
    rules: {
      'house/layers': 'error',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'SpreadElement > :matches(ObjectExpression, ArrayExpression), SpreadElement > TSAsExpression > ArrayExpression',
          message: 'Write the entries themselves, not a spread of them.',
        },
      ],
      'vue/enforce-style-attribute': ['error', { allow: ['scoped'] }],
      'vue/multi-word-component-names': 'off',
      'vue/no-undef-components': ['error', { ignorePatterns: ['^van-'] }],
      '@typescript-eslint/consistent-type-imports': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      // A call or an assignment behind a condition reads well here.
      '@typescript-eslint/no-unused-expressions': 'off',
    },
  },
)
