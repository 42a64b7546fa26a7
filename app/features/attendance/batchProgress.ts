import { punchOutcomes, punchTypes, same, type ClockInResult, type PunchType } from '@contract'

const { done, refused, notDone, noted } = punchOutcomes

/** "07，20技师上班打卡成功！" */
export const punchedText = (staffNos: string[], type: PunchType) =>
  `${staffNos.join('，')}技师${type === punchTypes.in ? '上班' : '下班'}打卡成功！`

/** The texts that say how far a batch of punches has come, and whom it has left out. */
export function batchProgress({ percent, list }: ClockInResult, type: PunchType) {
  const among = (...states: number[]) => list.filter(({ state }) => states.some((one) => same(one, state)))
  const punched = among(done).map(({ staffNo }) => staffNo)
  return {
    isOver: percent >= 100,
    hasFailures: among(refused, notDone).length > 0,
    progressLine: `打卡中，${among(done, refused).length}/${list.length}... `,
    successLine: punched.length ? punchedText(punched, type) : '',
    remarks: among(refused, noted).map(({ state, staffNo, desc }) => {
      const failed = same(state, refused)
      return { failed, text: `${staffNo}${failed ? '打卡失败' : '技师'}：${desc}` }
    }),
  }
}
