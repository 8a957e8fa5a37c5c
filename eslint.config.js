/*
 * Sets the lint rules for the project as one list, in which a later entry overrides an earlier one
 * for the files it matches. The shared presets therefore come first, prettier then turns off rules
 * about formatting, and the project's own choices follow. Rules that need type information are
 * kept to .ts files, where the project service supplies it.
 */
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import typescript from 'typescript-eslint'
import directions from './tools/directions.js'

/**
 * The first entry has no key but `ignores`, which makes it hold for the whole run; beside another
 * key it would limit that entry only.
 */
export default typescript.config(
  { ignores: ['dist', 'data', 'tmp', 'public', 'android', 'ios'] },
  typescript.configs.recommended,
  typescript.configs.stylistic,
  vue.configs['flat/recommended'],
  prettier,
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: typescript.parser } },
  },
  {
    plugins: { project: { rules: { directions } } },
    rules: {
      'project/directions': 'error',
      eqeqeq: ['error', 'smart'],
      '@typescript-eslint/no-empty-function': 'off',
      'vue/no-v-html': 'error',
      // The compiler finds these.
      '@typescript-eslint/no-unused-vars': 'off',
      // Views get screens, whose fields they may set.
      'vue/no-mutating-props': ['error', { shallowOnly: true }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
    },
  },
  { files: ['src/ui/Markup.vue'], rules: { 'vue/no-v-html': 'off' } },
  {
    files: ['**/*.ts'],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-unnecessary-type-assertion': 'error',
    },
  },
)
