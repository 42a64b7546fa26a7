import { same, type ToDoItem, type TodoFilter, type Verdict } from '@contract'
import { dataOrToast } from '@/common/feedback'
import { computed, reactive } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf } from '@/common/request'
import { useSubmitLock, oncePer, showModal } from '@/frame'
import { approveAllOf, confirmVerdict, decide } from './decide'
import { openApproval } from './open'
import { getTodos, isAboutBill, storeIdOf, type TodoRef } from './requests'

const PENDING = '1'

/** The type counts, too: a bill and another request may have the same id. */
const isSameTodo = (one: Partial<TodoRef>, todo: ToDoItem) =>
  same(one.id, todo.id) && (one.type === undefined || same(one.type, todo.type))

/** Tells a request from the others in the list. */
const subjectOf = (todo: ToDoItem) =>
  isAboutBill(todo)
    ? `${todo.storeName} ${todo.checkoutCode}`
    : `${todo.userName ?? ''} ${todo.typeName ?? ''}${todo.money ?? ''}`.trim()

/** The requests that the user may decide. The page that shows them loads them, and calls `freshen` at `FreshTodos`. */
export function useTodos() {
  const filter = reactive<TodoFilter>({ auditFlag: PENDING, type: '' })
  const state = useLoad(
    ({ auditFlag, type }) => dataOrToast(getTodos({ auditFlag, type }), {}),
    () => ({ ...filter, storeId: storeIdOf() }),
  )
  const todos = computed(() => state.data.value?.list ?? [])
  const pendingCount = computed(() => (filter.auditFlag === PENDING ? (state.data.value?.total ?? 0) : 0))

  /**
   * Takes the decided requests off the list of pending ones, and reloads it. If that fails there is no toast, because
   * the user is still reading the one about the decision.
   */
  function freshen(decided: Pick<TodoRef, 'id'>[]) {
    const known = state.data.value
    if (known && filter.auditFlag === PENDING) {
      const list = known.list.filter((todo) => !decided.some((one) => isSameTodo(one, todo)))
      state.data.value = { ...known, list, total: known.total - (known.list.length - list.length) }
    }
    return state.ask(({ auditFlag, type }) => dataOf(getTodos({ auditFlag, type })))
  }

  const keyOf = ({ id }: ToDoItem) => String(id)
  const open = oncePer(keyOf, openApproval)
  const decideOne = oncePer<[ToDoItem, Verdict]>(keyOf, async (request, verdict) => {
    if (await confirmVerdict(verdict, subjectOf(request)))
      await decide({ request, verdict, storeId: storeIdOf(request) })
  })

  const approveAll = useSubmitLock(async () => {
    const [shown, asked] = [todos.value, { ...filter }]
    if (!(await showModal({ content: '确认同意全部待办事项？同意后不可修改' }))) return
    const isStillAsked = () => asked.type === filter.type && asked.auditFlag === filter.auditFlag
    async function readPending() {
      const now = await dataOf(getTodos(asked))
      if (isStillAsked()) await state.ask(async () => now)
      return now.list
    }
    if (!(await approveAllOf(asked.type, shown, readPending)) && isStillAsked()) void state.reload()
  })

  return { filter, state, todos, pendingCount, freshen, open, decideOne, approveAll }
}

export type Todos = ReturnType<typeof useTodos>
