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
  /** Called when the form has closed, because somebody with this phone number is a member now. */
  enrolled: (phone: string) => void
  /** The page's own title, if the page is to be called "创建会员" while the form is open. */
  title?: string
  /** Doesn't tell the user which gifts the new member has got. */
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
  const wasSubmitted = ref(false)
  const faults = computed(() => (wasSubmitted.value ? faultsOf(form) : {}))
  if (title) watch(shown, (open) => page.setTitle(open ? '创建会员' : title))

  function open(phone: string) {
    const { staffId = '', staffPO } = session.userInfo
    const recommenderName = staffPO ? staffLabel(staffPO) : ''
    Object.assign(form, { phone, cardNo: staffPO?.cardNo ?? '', recommenderId: staffId, recommenderName })
    wasSubmitted.value = false
    shown.value = true
  }

  async function chooseSeller() {
    const staff = await openPage('pages/storeOperations/searchStaff', { chosen: form.recommenderId })
    if (staff) Object.assign(form, { recommenderId: staff.id, recommenderName: staffLabel(staff) })
  }

  const submit = useSubmitLock(async () => {
    wasSubmitted.value = true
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

/**
 * Goes through `sendOnce`, because after a lost reply the member may exist: a second try would then be refused, and the
 * user would be stuck in the form.
 */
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
