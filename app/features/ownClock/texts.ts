import { roomNaming, techStates, type LineUp, type WorkData } from '@contract'

const MOST_HOURS = 99

/** Hours, minutes and seconds of so many seconds. */
export const timeParts = (seconds: number) => ({
  hour: Math.floor(seconds / 3600),
  minute: Math.floor(seconds / 60) % 60,
  second: seconds % 60,
})

/** "00:05:01", both for time that is left and for overtime. */
export function timeText(seconds: number) {
  const { hour, minute, second } = timeParts(Math.abs(seconds))
  return [Math.min(hour, MOST_HOURS), minute, second].map((part) => String(part).padStart(2, '0')).join(':')
}

export function roomText({ showRoomType, roomName, roomCode }: LineUp) {
  if (showRoomType === roomNaming.byName) return roomName
  return showRoomType === roomNaming.byCode ? roomCode : ''
}

/** Price and length stand beside the item once the service has begun. */
export const itemText = ({ status, itemName, price, round }: LineUp) =>
  itemName && status === techStates.serving ? `${itemName}￥${price}/${round}分钟` : itemName

/** Today's clocks, for a `FigureGrid`. */
export const countsOf = ({ lun, dian, jia, yue, lunguo }: WorkData['staffPO']) => [
  { name: '轮钟', figure: lun },
  { name: '点钟', figure: dian },
  { name: '加钟', figure: jia },
  { name: '约钟', figure: yue },
  { name: '轮过', figure: lunguo },
]
