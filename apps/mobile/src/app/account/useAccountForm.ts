import { useRef, useState } from 'react'
import type { z } from 'zod'
import { normalizeUserErrorMessage } from '../../services/errors/userErrorMessage'

interface AccountForm<Input> {
  readonly schema: z.ZodType<Input>
  readonly typed: Readonly<Record<string, string | undefined>>
  readonly send: (input: Input) => Promise<unknown>
}

type FieldErrors = Readonly<Record<string, string | undefined>>

/** Checks what was typed, sends it, and has what is wrong with it in words for the user. */
export function useAccountForm<Input>({ schema, typed, send }: AccountForm<Input>) {
  const [isTried, setTried] = useState(false)
  /** What the server, or this device, has against the whole. */
  const [refusal, setRefusal] = useState('')
  const isSending = useRef(false)
  const checked = schema.safeParse(typed)
  // Nobody wants to hear of an error before the end of the first attempt, or after mending it.
  const errors = isTried ? { ...errorsByField(checked.error), ...askForEmpty(typed) } : {}

  async function submit(): Promise<void> {
    setTried(true)
    setRefusal('')
    // Enter pressed twice would spend the code of an SMS and hear only that it is spent.
    if (!checked.success || isSending.current) return
    isSending.current = true
    try {
      await send(checked.data)
    } catch (error) {
      setRefusal(normalizeUserErrorMessage(error).message)
    } finally {
      isSending.current = false
    }
  }

  return { errors, refusal, submit }
}

const REQUESTS: FieldErrors = {
  username: '请输入用户名',
  phone: '请输入手机号',
  password: '请输入密码',
  newPassword: '请输入新密码',
  confirmPassword: '请再输入一次密码',
  code: '请输入验证码',
}

/** What isn't there yet isn't wrong. */
function askForEmpty(typed: FieldErrors): FieldErrors {
  const empty = Object.keys(typed).filter((field) => typed[field] === '')
  return Object.fromEntries(empty.map((field) => [field, REQUESTS[field]]))
}

/** The first that is wrong with each field. */
function errorsByField(error: z.ZodError | undefined): FieldErrors {
  const issues = [...(error?.issues ?? [])].reverse()
  return Object.fromEntries(issues.map(({ path, message }) => [path[0], message]))
}
