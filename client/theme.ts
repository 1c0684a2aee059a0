import { createTheme } from '@mantine/core'

const accent = [
  '#edf8fb',
  '#d7eef4',
  '#b0dde9',
  '#7dc4d5',
  '#4aa7bc',
  '#218a9f',
  '#007185',
  '#005d6e',
  '#004a57',
  '#02343e',
] as const
const neutral = [
  '#f8fbfb',
  '#f1f4f5',
  '#e4e9eb',
  '#d2d9db',
  '#b7bfc2',
  '#7c888c',
  '#5d686c',
  '#465256',
  '#293539',
  '#131f23',
] as const
// Status colours: the text colour stands at the primary shade, its ground at the lightest.
const success = [
  '#e3f6e6',
  '#cbeccf',
  '#a3dbab',
  '#75c681',
  '#4bac5a',
  '#33923f',
  '#267a34',
  '#1d6835',
  '#15502a',
  '#0d371c',
] as const
const warning = [
  '#fef0d4',
  '#fce2b0',
  '#f7cb78',
  '#e9ae45',
  '#cd8d21',
  '#ae720f',
  '#945f07',
  '#7e4f04',
  '#613c02',
  '#432901',
] as const
const error = [
  '#ffeae9',
  '#fdd3d1',
  '#f8aca9',
  '#ef7f7b',
  '#e0544f',
  '#cf3a36',
  '#bc2d2a',
  '#a92321',
  '#841a18',
  '#5c110f',
] as const

/** The look of every Mantine component. Heights and field texts follow the pointer: see styles.css. */
export const theme = createTheme({
  colors: { accent, gray: neutral, green: success, yellow: warning, orange: warning, red: error },
  primaryColor: 'accent',
  primaryShade: 7,
  black: '#131f23',
  defaultRadius: 'sm',
  radius: { xs: '2px', sm: '4px', md: '6px', lg: '6px', xl: '6px' },
  fontFamily: "'IBM Plex Sans Variable', 'IBM Plex Sans Thai Looped', 'Noto Sans SC Variable', system-ui, sans-serif",
  fontSizes: { xs: '12px', sm: '13px', md: '14px', lg: '16px', xl: '20px' },
  fontWeights: { regular: '400', medium: '500', bold: '600' },
  headings: {
    fontWeight: '600',
    sizes: {
      h1: { fontSize: '20px', lineHeight: '28px' },
      h2: { fontSize: '16px', lineHeight: '24px' },
      h3: { fontSize: '14px', lineHeight: '20px' },
      h4: { fontSize: '13px', lineHeight: '20px' },
    },
  },
  spacing: { xs: '4px', sm: '8px', md: '12px', lg: '16px', xl: '24px' },
  shadows: { xs: 'none', sm: 'none', md: 'var(--kv-shadow)', lg: 'var(--kv-shadow)', xl: 'var(--kv-shadow)' },
  respectReducedMotion: true,
  components: {
    // Every text field, select and date field draws itself through Input.
    Input: {
      // A phone that corrects words turns names and codes into others, and an iPhone asks for both to leave them alone.
      // A browser that knows its user's own address would fill it in for a customer's: it does so in spite of "off", but
      // not where it doesn't know the word.
      defaultProps: { spellCheck: false, autoCorrect: 'off', autoComplete: 'none' },
      vars: () => ({ wrapper: { '--input-height': 'var(--kv-control)', '--input-fz': 'var(--kv-field-text)' } }),
    },
    InputWrapper: {
      vars: () => ({ label: { '--input-label-size': '13px' }, error: { '--input-error-size': '12px' } }),
    },
    Button: {
      vars: (_: unknown, { size }: { size?: string }) =>
        size?.startsWith('compact')
          ? { root: {} }
          : { root: { '--button-height': 'var(--kv-control)', '--button-fz': '14px', '--button-padding-x': '14px' } },
    },
    // A given size holds, for icons in table rows.
    ActionIcon: {
      vars: (_: unknown, { size }: { size?: unknown }) =>
        size === undefined ? { root: { '--ai-size': 'var(--kv-control)' } } : { root: {} },
    },
    Loader: { defaultProps: { type: 'oval', size: 'sm' } },
    Popover: { defaultProps: { shadow: 'md', radius: 'md' } },
    Combobox: {
      defaultProps: {
        // A list opens on the side that has room for four options, else where there is more, and is no longer than that.
        middlewares: {
          flip: { fallbackStrategy: 'bestFit' },
          size: {
            padding: 5,
            apply: ({ availableHeight, elements }: { availableHeight: number; elements: { floating: HTMLElement } }) =>
              void (elements.floating.style.maxHeight = `${Math.max(184, availableHeight)}px`),
          },
        },
      },
    },
    Menu: { defaultProps: { shadow: 'md', radius: 'md', withInitialFocusPlaceholder: false } },
    Tooltip: { defaultProps: { openDelay: 300, color: 'gray.8' } },
  },
})

/** Mantine's own colour variables, set to the tokens of styles.css. */
export const colorVariables = {
  '--mantine-color-text': 'var(--kv-ink)',
  '--mantine-color-dimmed': 'var(--kv-ink3)',
  '--mantine-color-placeholder': 'var(--kv-ink3)',
  '--mantine-color-error': 'var(--kv-error)',
  '--mantine-color-success': 'var(--kv-success)',
  '--mantine-color-default-border': 'var(--kv-edge)',
  '--mantine-color-default-hover': 'var(--kv-ground)',
  // Text of buttons without a ground.
  '--mantine-color-accent-light-color': 'var(--kv-accent)',
  '--mantine-color-red-light-color': 'var(--kv-error)',
  '--mantine-color-disabled': '#e4e9eb',
  '--mantine-color-disabled-color': 'var(--kv-ink3)',
}
