/**
 * Arrows point down only: a feature uses widgets, widgets the frame (`src/shell`), the frame the rules (`src/domain`),
 * and these the contract. The rooms of the frame have levels of their own.
 */
const features = [
  'home',
  'remindEditor',
  'medicineChest',
  'remindFollowUp',
  'cases',
  'indicators',
  'account',
  'explore',
  'legal',
]

/** The lowest first. A room imports only rooms of lower levels. */
const rooms = [
  ['state', 'toast'],
  ['time', 'phone', 'screen', 'touch'],
  ['navigation', 'directives', 'safeHtml', 'pictures', 'looks'],
  ['titleBar', 'popups'],
  ['backend', 'photoViewer', 'tour'],
  ['user'],
  ['phoneEntries'],
  ['login', 'records'],
  ['guide', 'root'],
]

const forbid = (...patterns) => ({
  'no-restricted-imports': ['error', { patterns: patterns.map(([regex, message]) => ({ regex, message })) }],
})

const anyOf = (folders) => `^(@/|(\\.\\./)+)(${folders.join('|')})/|^@/(routes|screens)\\.`
const byAlias = ['^(\\.\\./)+(contract|domain|shell|widgets)/', 'Use "@/" to reach another folder of src.']
const noSandbox = ['^(\\.\\./)+sandbox/', 'The app knows nothing of its stand-ins: only tests do.']
const noScreens = ['^(vue|pinia|vue-router|vant)(/|$)', 'Rules know no screen, no store and no network.']
const noFeature = [anyOf(features), 'No feature is imported from another folder: what two need moves down.']
const frame = [byAlias, noSandbox, [anyOf(['widgets', ...features]), 'The frame knows no widget and no feature.']]

export default {
  plugins: ['typescript', 'unicorn', 'oxc', 'import', 'vue'],
  categories: { correctness: 'error', suspicious: 'error' },
  rules: {
    'import/no-unassigned-import': 'off',
    'import/no-named-as-default-member': 'off',
    'unicorn/consistent-function-scoping': 'off',
    'unicorn/no-array-sort': 'off',
    'unicorn/no-array-reverse': 'off',
    'no-shadow': 'off',
    'no-await-in-loop': 'off',
    'unicorn/require-module-specifiers': 'off',
  },
  ignorePatterns: ['dist', '.cache'],
  // The last entry that fits a file counts.
  overrides: [
    { files: ['src/**'], rules: forbid(noSandbox) },
    { files: ['src/*/**'], rules: forbid(byAlias, noSandbox, noFeature) },
    ...rooms.map((level, place) => ({
      files: level.map((room) => `src/shell/${room}/**`),
      rules: forbid(
        ...frame,
        ['^@/shell/', 'Within the frame, paths are relative.'],
        [
          `^(\\.\\./)+(${rooms.slice(place).flat().join('|')})/`,
          'A room of the frame imports only rooms of lower levels.',
        ],
      ),
    })),
    {
      files: ['src/domain/**'],
      rules: forbid(
        byAlias,
        [anyOf(['shell', 'widgets', ...features]), 'Rules depend on the contract only.'],
        noSandbox,
        noScreens,
      ),
    },
    { files: ['src/contract/**'], rules: forbid(['^(@|\\.\\.)/', 'The contract depends on nothing.'], noScreens) },
    // A test may surround what it tests with other rooms, and with the sandbox.
    { files: ['src/**/*.test.ts'], rules: forbid(byAlias, noFeature) },
  ],
}
