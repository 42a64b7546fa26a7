import { isMobileNumber, type NewMember } from '@contract'
import { computed, reactive, ref, watch } from 'vue'
import { sendOnce } from '@/common/sendOnce'
import { replyOrToast } from '@/common/feedback'
import { staffLabel } from '@/common/formats'
import { dataOf, sendPost } from '@/common/request'
import { useSubmitLock, openPage, showModal, usePage } from '@/frame'
import { useSession } from '@/store/session'
import { getUserByParam } from './requests'

type Faults = Partial<Record<'name' | 'phone' | 'birthday', string>>

export function faultsOf({ name, phone, birthday }: Pick<NewMember, keyof Faults>): Faults {
  const faults: Faults = {}
  if (!name) faults.name = '请输入姓名'
  if (!phone) faults.phone = '请输入11位手机号'
  else if (!isMobileNumber(phone)) faults.phone = '请输入11手机号'
  if (birthday && birthday.length < 4) faults.birthday = '请输入4位数字'
  return faults
}

interface Host {
  /** The form has closed: somebody with this phone number is a member now. */
  enrolled: (phone: string) => void
  /** The page's own title, where that gives way to "创建会员" while the form is open. */
  title?: string
  /** The new member's gifts aren't named. */
  quiet?: boolean
}

/** The form for a new member, drawn by `EnrolForm`. It stands in the place of a search until it has succeeded. */
export function useEnrolment({ enrolled, title, quiet }: Host) {
  const page = usePage()
  const session = useSession()
  const shown = ref(false)
  const form = reactive<NewMember>({
    phone: '',
    name: '',
    birthday: '',
    isMessage: true,
    remark: '',
    recommenderId: '',
    recommenderName: '',
    cardNo: '',
  })
  const tried = ref(false)
  const faults = computed(() => (tried.value ? faultsOf(form) : {}))
  if (title) watch(shown, (open) => page.setTitle(open ? '创建会员' : title))

  function open(phone: string) {
    const { staffId = '', staffPO } = session.userInfo
    const recommenderName = staffPO ? staffLabel(staffPO) : ''
    Object.assign(form, { phone, cardNo: staffPO?.cardNo ?? '', recommenderId: staffId, recommenderName })
    tried.value = false
    shown.value = true
  }

  async function chooseSeller() {
    const staff = await openPage('pages/storeOperations/searchStaff', { chosen: form.recommenderId })
    if (staff) Object.assign(form, { recommenderId: staff.id, recommenderName: staffLabel(staff) })
  }

  const submit = useSubmitLock(async () => {
    tried.value = true
    if (Object.keys(faults.value).length) return
    const member = { ...form }
    const reply = await replyOrToast(create(member))
    if (!reply) return
    shown.value = false
    enrolled(member.phone)
    const gifts = reply.data?.sendCoupon
    if (gifts && !quiet && page.active.value) {
      const content = `${gifts}\n请提醒会员使用哦~`
      void showModal({ title: '新会员赠送：', content, confirmText: '我知道了', showCancel: false })
    }
  })

  return { shown, form, faults, open, chooseSeller, submit }
}
export type Enrolment = ReturnType<typeof useEnrolment>

/** After a lost reply a second try would be refused, and leave the user in a form that has no way out. */
const create = (member: NewMember) =>
  sendOnce({
    key: `enrol ${member.phone}`,
    order: member,
    send: () => sendPost('/api/staffApplet/member/createUser', member),
    async trace({ order }) {
      const found = await dataOf(getUserByParam(order.phone))
      const isThere = found.some(({ phone, name }) => phone === order.phone && name === order.name.trim())
      return isThere && `${order.name}已是会员`
    },
    certain: true,
  })
