import { expect, it } from 'vitest'
import { iconsOf } from './icons'

const all = ['thin', 'light', 'regular', 'bold', 'fill', 'duotone']

it.each([
  ['', '<PhX /> <PhXCircle weight="fill" />', ['regular']],
  ['', '<PhX v-if="a > 1" weight="bold" /> <PhX\n:size="2" />', ['bold', 'regular']],
  ['', `<PhX :weight="on ? 'fill' : 'regular'" />`, ['fill', 'regular']],
  ['', '<PhX :weight="weight" />', all],
  ['', '<component :is="on ? PhX : PhY" weight="bold" />', ['bold']],
  ['', '<Row :icon="PhX" /> <PhX weight="thin" />', all],
  ['?duotone', 'const looks = [PhX]; <PhX />', ['regular', 'duotone']],
  ['?regular&fill', 'const looks = [PhX]', ['regular', 'fill']],
])('keeps the weights that can be drawn: %s %s', (asked, code, weights) => {
  expect(iconsOf(`import {\n  PhX,\n} from '@phosphor-icons/vue${asked}'\n${code}`)).toEqual({ PhX: weights })
})
