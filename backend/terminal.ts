/*
 * Turns lines typed in the terminal into commands for the running backend, and prints login codes
 * as they are sent. `run` takes the first word as the command's name and hands over the rest, then
 * prints what comes back.
 */
import { createInterface } from 'node:readline'
import type { Endpoint } from '@contract'
import { replyTo } from './api'
import { approvalCommand } from './api/approvals/command'
import type { Backend } from './backend'
import type { Command } from './endpoints'
import { membersCommand } from './api/members'
import { people } from './seed/people'
import { stockCommand } from './api/stock'
import { jobCommand } from './api/storeAdmin/jobs'

const push: Command = {
  usage: `<手机号> <消息类型> [文字]  推送一条消息，例如 push ${people.all.phone} 600 有新的预约`,
  // A phone that belongs to no staff member still gets the message, with store 11 as its sender.
  run(backend, [phone = '', code = '600', ...words]) {
    const { world } = backend
    const store = world.storeOf(world.staff.find((staff) => staff.phone === phone)?.storeId ?? 11)
    const payload = { dataCode: code, type: code, storeId: store.id, storeName: store.name }
    const sent = backend.push(phone, '门店消息', words.join(' ') || '您有一条新消息', payload)
    return sent ? '已推送，3 秒后显示' : '这个人没有打开应用'
  },
}

const as: Command = {
  usage: `<手机号> <METHOD 路径> [JSON 参数]  以另一个人的身份操作，例如 as ${people.technician.phone} POST /api/staffAppletUser/get`,
  // The line was split at white space, so the JSON is joined again here, and several spaces in a
  // row inside a text become one. Malformed JSON throws, and `run` prints the message.
  async run(backend, [phone = '', method = '', path = '', ...json]) {
    const params = JSON.parse(json.join(' ') || '{}') as never
    const { data, errMsg } = await replyTo(backend, phone, `${method} ${path}` as Endpoint, params)
    return data ?? errMsg
  },
}

/** Commands by name. Those of a single business are defined beside its endpoints. */
const commands: Record<string, Command> = {
  push,
  as,
  approval: approvalCommand,
  members: membersCommand,
  stock: stockCommand,
  job: jobCommand,
}

const help = Object.entries(commands)
  .map(([name, { usage }]) => `  ${name} ${usage}`)
  .join('\n')

/** Shows SMS codes as they are sent, and takes commands that make something happen. */
export function listenToTerminal(backend: Backend) {
  backend.logins.onSms = ({ phone, code }) => console.log(`  短信  ${phone}  验证码 ${code}`)
  console.log(`  在这里可以触发事件：\n${help}\n`)

  // Nothing waits for `run`, so a second line can start before the first has finished, and `run`
  // has to catch a command's errors itself.
  createInterface({ input: process.stdin }).on('line', (line) => void run(backend, line.trim()))
}

async function run(backend: Backend, line: string) {
  const [name, ...words] = line.split(/\s+/)
  if (!name) return
  if (!Object.hasOwn(commands, name)) return console.log(help)
  try {
    // `await` serves commands that return at once, like `push`, as well as asynchronous ones. No
    // result or an empty text is reported as done.
    const said = (await commands[name]!.run(backend, words)) ?? ''
    if (typeof said === 'string') console.log(`  ${said || '已完成'}`)
    else console.dir(said, { depth: 4 })
  } catch (error) {
    console.log(`  ${(error as Error).message}`)
  }
}
