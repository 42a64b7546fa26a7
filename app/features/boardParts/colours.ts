import { readStored, writeStored } from '@/common/storage'

/** The colours of one kind of tile. A colour that isn't stored is undefined. */
export interface TileColours {
  font?: string
  back?: string
}

interface Kind extends Required<TileColours> {
  /** The two colours are stored under names that start with this. */
  field: string
  /** The name of the kind on the colour page. Kinds without one aren't offered there. */
  label?: string
}

/** The colours of a board, stored on this phone for every user. */
export class BoardColours<K extends string> {
  constructor(
    private readonly key: string,
    readonly kinds: Record<K, Kind>,
    readonly backs: string[],
  ) {}

  read(): Record<K, TileColours> {
    const record = readStored<Record<string, string>>(this.key)
    return this.each(({ field, font, back }) =>
      record ? { font: record[`${field}Font`], back: record[`${field}Back`] } : { font, back },
    )
  }

  save(colours: Record<K, TileColours>) {
    const record: Record<string, string | undefined> = {}
    this.each(({ field }, kind) => {
      record[`${field}Font`] = colours[kind].font
      record[`${field}Back`] = colours[kind].back
    })
    writeStored(this.key, record)
  }

  private each<T>(fn: (kind: Kind, name: K) => T) {
    const entries = Object.entries<Kind>(this.kinds)
    return Object.fromEntries(entries.map(([name, kind]) => [name, fn(kind, name as K)])) as Record<K, T>
  }
}

const kind = (field: string, label: string | undefined, font: string, back: string): Kind => ({
  field,
  label,
  font,
  back,
})

export const roomColours = new BoardColours(
  'localRoomSettingsTemp',
  {
    free: kind('roomFree', '空闲', '#666666', '#C5E0FF'),
    occupied: kind('roomWork', '有客', '#FFFFFF', '#E77769'),
    dirty: kind('roomBad', '脏房', '#FFFFFF', '#E8B867'),
    repair: kind('roomRepair', '维修', '#666666', '#E1E1E1'),
    rest: kind('roomRest', '休息', '#FFFFFF', '#8D54B0'),
    booked: kind('roomOrder', '预约', '#FFFFFF', '#5AB1EF'),
    checkout: kind('roomCheck', '结账中', '#FFFFFF', '#819B3A'),
    unpaid: kind('roomNeedPaid', '待付款', '#FFFFFF', '#819B3A'),
    toVacate: kind('roomcf', '待催房', '#FFFFFF', '#5A70A0'),
    call: kind('roomHj', undefined, '#FFFFFF', '#AE3F36'),
  },
  ['#C5E0FF', '#E1E1E1', '#5AB1EF', '#B6A2DE', '#707b7c', '#E8B867', '#E77769', '#AE3F36'],
)

export const techColours = new BoardColours(
  'localStaffSettingsTemp',
  {
    free: kind('technicianFree', '空闲', '#606266', '#C5E0FF'),
    serving: kind('technicianWork', '上钟', '#666666', '#FFB980'),
    dispatched: kind('technicianReport', '未报', '#666666', '#35BBCA'),
    booked: kind('technicianOrder', '被预约', '#666666', '#5AB1EF'),
    suspended: kind('technicianStop', '停牌', '#666666', '#B6A2DE'),
    offDuty: kind('technicianNot', '未上班', '#666666', '#BABABA'),
    restLeave: kind('technicianRest', '休息假', '#666666', '#BABABA'),
    temporaryLeave: kind('technicianTemporary', '临时假', '#666666', '#BABABA'),
    sickLeave: kind('technicianIllness', '病假', '#666666', '#BABABA'),
    personalLeave: kind('technicianMatter', '事假', '#666666', '#BABABA'),
  },
  ['#C5E0FF', '#BABABA', '#5AB1EF', '#B6A2DE', '#35BBCA', '#FFB980', '#E77769', '#AE3F36'],
)

export type RoomKind = keyof typeof roomColours.kinds
export type TechKind = keyof typeof techColours.kinds

/** The font colours on offer for both boards. */
export const fonts = ['#4F4F4F', '#FFFFFF', '#CCCCCC', '#BBBBBB', '#999999', '#666666', '#333333', '#1D1D1D']

/** The colour of a tile's small icons: the font colour if it is one of those on offer, else white. */
export const iconColour = (font?: string) => (font && fonts.includes(font) ? font : '#FFFFFF')
