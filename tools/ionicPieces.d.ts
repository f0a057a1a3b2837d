import type { Plugin } from 'vite'
export function ionicPieces(): Plugin
