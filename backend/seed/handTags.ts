import { block, blocksOf, type Sowing } from './sowing'

export function seedHandTags({ world, store: { id: storeId }, rooms }: Sowing) {
  for (let i = 0; i < block.handTags * blocksOf(rooms); i++)
    world.handTags.push({
      id: storeId * 1000 + 501 + i,
      storeId,
      code: `${String.fromCharCode(65 + Math.floor(i / 30))}${String((i % 30) + 1).padStart(2, '0')}`,
      status: 0,
      remark: '',
    })
}
