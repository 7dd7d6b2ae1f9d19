import { BotLook } from './bot';
import { Portrait } from './portrait';

/** The demo people who have a photo, by the name before the "@" of their e-mail address. */
export const PORTRAITS: Readonly<Record<string, Portrait>> = {
  ann: {
    ground: '#cfe3f7',
    skin: 'light',
    hair: 'bob',
    hairColor: '#8a3f24',
    top: '#2c5d8f',
    collar: 'shirt',
  },
  ben: {
    ground: '#ffe0c2',
    skin: 'light',
    hair: 'quiff',
    hairColor: '#1f1b20',
    top: '#3e6b57',
    glasses: true,
  },
  mara: {
    ground: '#e9d8f5',
    skin: 'dark',
    hair: 'curls',
    hairColor: '#1c1416',
    top: '#e0a233',
    earrings: '#f2c14e',
  },
  lars: {
    ground: '#d5ecdf',
    skin: 'porcelain',
    hair: 'short',
    hairColor: '#d3a04f',
    top: '#54606e',
    collar: 'hood',
    beard: 'full',
  },
  ines: { ground: '#ffd9d6', skin: 'olive', hair: 'wavy', hairColor: '#3b231a', top: '#1f7a74' },
  tomasz: {
    ground: '#dfe3e8',
    skin: 'porcelain',
    hair: 'shaved',
    hairColor: '#6b4a35',
    top: '#b5493a',
    beard: 'stubble',
  },
  priya: {
    ground: '#fbe6a9',
    skin: 'tan',
    hair: 'long',
    hairColor: '#20161a',
    top: '#a8326b',
    earrings: '#f2c14e',
  },
  lea: {
    ground: '#d6eaf0',
    skin: 'porcelain',
    hair: 'bun',
    hairColor: '#c9603b',
    top: '#f3efe6',
    collar: 'turtleneck',
  },
  mateo: {
    ground: '#f6d7b8',
    skin: 'tan',
    hair: 'crop',
    hairColor: '#231a18',
    top: '#2f4a7c',
    collar: 'shirt',
    beard: 'moustache',
  },
  noor: { ground: '#dcebd2', skin: 'olive', hair: 'scarf', hairColor: '#5b6fb0', top: '#39456f' },
  kaya: {
    ground: '#f3dcec',
    skin: 'brown',
    hair: 'bun',
    hairColor: '#2a1a18',
    top: '#d9583f',
    glasses: true,
    earrings: '#ffffff',
  },
  hana: { ground: '#d9def7', skin: 'porcelain', hair: 'long', hairColor: '#e0b973', top: '#6a4c93' },
};

/** The bots that have a picture, by first name. */
export const BOTS: Readonly<Record<string, BotLook>> = {
  Deploy: { ground: '#dbe4f5', shell: '#3c5a99', face: '#1d2b4d', light: '#8fe3b0', top: 'antenna' },
  Zib: { ground: '#dff5c8', shell: '#4f9d2f', face: '#17360d', light: '#c7f59a', top: 'leaf' },
};
