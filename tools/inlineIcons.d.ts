import type { Plugin } from 'vite'

export function inlineIcons(): Plugin
