import '@mantine/core/styles.layer.css'

// Chinese comes in a hundred files by character; their list may arrive after the page.
setTimeout(() => void import('@fontsource-variable/noto-sans-sc/wght.css'))
