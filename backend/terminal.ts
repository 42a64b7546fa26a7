import { createInterface } from 'node:readline'
import type { Endpoint } from '@contract'
import { act } from './api'
import type { Backend } from './backend'
import { people } from './seed/people'

const help = `  push <手机号> <消息类型> [文字]          推送一条消息，例如 push ${people.all.phone} 600 有新的预约
  as <手机号> <METHOD 路径> [JSON 参数]    以另一个人的身份操作，例如 as ${people.technician.phone} POST /api/staffAppletUser/get`

/** Shows SMS codes as they are sent, and takes commands that make something happen. */
export function listenToTerminal(backend: Backend) {
  backend.logins.onSms = ({ phone, code }) => console.log(`  短信  ${phone}  验证码 ${code}`)
  console.log(`  在这里可以触发事件：\n${help}\n`)

  createInterface({ input: process.stdin }).on('line', (line) => void run(backend, line.trim()))
}

async function run(backend: Backend, line: string) {
  const [command, phone = '', ...rest] = line.split(/\s+/)
  if (!command) return
  try {
    if (command === 'push') {
      const [code = '600', ...words] = rest
      const store = backend.world.storeOf(
        backend.world.staff.find((staff) => staff.phone === phone)?.storeId ?? 11,
      )
      const payload = { dataCode: code, type: code, storeId: store.id, storeName: store.name }
      const sent = backend.push(phone, '门店消息', words.join(' ') || '您有一条新消息', payload)
      console.log(sent ? '  已推送，3 秒后显示' : '  这个人没有打开应用')
    } else if (command === 'as') {
      const [method = '', path = '', ...json] = rest
      const params = JSON.parse(json.join(' ') || '{}') as object
      const data: unknown = await act(backend, phone, `${method} ${path}` as Endpoint, params as never)
      console.dir(data ?? '已完成', { depth: 4 })
    } else console.log(help)
  } catch (error) {
    console.log(`  ${(error as Error).message}`)
  }
}
