import type { MultiFactorError } from "firebase/auth";
import { create } from "zustand";

/** A sign-in that Google let through and that still needs the authenticator app's code. */
interface TotpChallenge {
  sourceError: MultiFactorError;
  code: string;
  busy: boolean;
  error: string;
}

interface SignInState {
  /** True while a sign-in runs, so that further presses of the button begin no second one. */
  signingIn: boolean;
  totpChallenge: TotpChallenge | null;
}

export const useSignIn = create<SignInState>(() => ({ signingIn: false, totpChallenge: null }));

export function askForTotpCode(sourceError: MultiFactorError): void {
  useSignIn.setState({ totpChallenge: { sourceError, code: "", busy: false, error: "" } });
}

export function changeTotpChallenge(change: Partial<TotpChallenge>): void {
  useSignIn.setState(({ totpChallenge }) => ({ totpChallenge: totpChallenge && { ...totpChallenge, ...change } }));
}

export function dropTotpChallenge(): void {
  useSignIn.setState({ totpChallenge: null });
}
