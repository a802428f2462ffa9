/*
 * Assembles the sign-in page from its parts, which all work on one reactive state. The page calls
 * `provideSignIn` once during setup; parts created earlier are handed to later ones as services,
 * so the order of the calls matters. The merged result is provided under a private key, and
 * components below the page read it with `useSignIn`.
 */
import { inject, provide, type InjectionKey } from 'vue'
import { useSliderCheck } from '@/components/forms/SliderCheck/useSliderCheck'
import { onUnload } from '@/platform/pages'
import { useBinding } from './providers/useBinding'
import { useProviderSignIn } from './providers/useProviderSignIn'
import { useFieldError } from './registration/useFieldError'
import { useRegistration } from './registration/useRegistration'
import { createSignInState } from './signInState'
import { useAgreement } from './useAgreement'
import { useLogin } from './useLogin'
import { useResetPassword } from './useResetPassword'
import { useSignInCode } from './useSignInCode'
import { useSignInConfig } from './useSignInConfig'
import { useSignInQuery } from './useSignInQuery'
import { useSubmit } from './useSubmit'
import { useUserName } from './useUserName'

export type SignIn = ReturnType<typeof provideSignIn>

const signInKey: InjectionKey<SignIn> = Symbol('sign-in')

/** For the page itself. Provides the shared state and actions, which the components of the page get with `useSignIn`. */
export function provideSignIn() {
  // One signal for the whole page: unloading it aborts the configuration and code requests and
  // keeps further submits from starting.
  const closing = new AbortController()
  onUnload(() => closing.abort())
  const { signal } = closing

  const state = createSignInState()
  const fieldErrors = useFieldError(state)
  const agreement = useAgreement(state, fieldErrors.showFieldError)
  // The code button and the binding share this one slider check, which is also exposed to the
  // components.
  const slider = useSliderCheck()
  useSignInQuery(state, agreement.inheritAgreementConsent)
  const config = useSignInConfig(state, { ...agreement, signal })
  const submitting = useSubmit(state, signal)
  const userName = useUserName(state)
  const binding = useBinding(state, { ...submitting, slider })
  // The parts are spread into one flat object, so their names must differ: a later part would
  // silently replace an earlier member of the same name.
  const signIn = {
    state,
    slider,
    ...agreement,
    ...config,
    ...submitting,
    ...userName,
    ...fieldErrors,
    ...useSignInCode(state, { ...submitting, ...agreement, ...fieldErrors, slider }),
    ...useLogin(state, { ...agreement, ...submitting }),
    ...useRegistration(state, { ...agreement, ...submitting, ...fieldErrors }),
    ...binding,
    ...useProviderSignIn(state, { ...agreement, ...config, ...binding }),
    ...useResetPassword(state, { ...submitting, ...userName }),
  }
  provide(signInKey, signIn)
  return signIn
}

/**
 * Has to be called during the setup of a component below the page, because `inject` looks the
 * value up among the parents.
 */
export function useSignIn(): SignIn {
  const signIn = inject(signInKey)
  if (!signIn)
    throw new Error('useSignIn() needs a parent that calls provideSignIn()')
  return signIn
}
