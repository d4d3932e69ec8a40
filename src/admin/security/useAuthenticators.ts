import type { TotpSecret } from "firebase/auth";
import { useState } from "react";
import {
  enrollTotpFactor,
  generateTotpSecret,
  listTotpFactors,
  normalizeTotpCode,
  unenrollTotpFactor,
} from "../../core/backend/twoStepVerification";
import type { ShowNotification } from "../../ui/feedback/notification";
import { getMfaErrorMessage } from "./mfaErrorMessage";

/** The authenticator app that is being added. Its key is shown once and stored nowhere else. */
interface Enrolment {
  secret?: TotpSecret;
  code: string;
}

const NOTHING_BEGUN: Enrolment = { code: "" };

export type Authenticators = ReturnType<typeof useAuthenticators>;

/**
 * Manages the authenticator apps that protect a person's sign-in, and the one that is being added:
 *
 *   nothing begun ── begin ──> key shown ── finish with its code ──> added
 *        └──────────── cancel or close ─────────┘
 */
export function useAuthenticators(user: unknown, showNotification: ShowNotification) {
  const [enrolment, setEnrolment] = useState(NOTHING_BEGUN);
  /** The running operation: "begin", "finish", or the id of the app that is being removed. Only one runs at a time. */
  const [operation, setOperation] = useState("");
  const [error, setError] = useState("");
  const [markedForRemoval, setMarkedForRemoval] = useState("");

  const run = async (name: string, work: () => Promise<void>) => {
    if (operation) return;
    setOperation(name);
    setError("");
    try {
      await work();
    } catch (failure) {
      setError(getMfaErrorMessage(failure));
    } finally {
      setOperation("");
    }
  };
  const cancel = () => {
    setEnrolment(NOTHING_BEGUN);
    setError("");
    setMarkedForRemoval("");
  };

  return {
    enrolment,
    operation,
    error,
    markedForRemoval,
    // The SDK changes the user's own list, so it is read again on every render.
    factors: listTotpFactors(user),
    cancel,
    typeCode: (text: string) => setEnrolment(({ secret }) => ({ secret, code: normalizeTotpCode(text) })),
    begin: () =>
      run("begin", async () => {
        const secret = await generateTotpSecret(user);
        setEnrolment({ secret, code: "" });
      }),
    finish: () =>
      run("finish", async () => {
        await enrollTotpFactor({ user, secret: enrolment.secret, verificationCode: enrolment.code });
        cancel();
        showNotification("Verificacion en dos pasos activada. Vuelve a iniciar sesion para comprobarla.");
      }),
    /** The first press only asks for confirmation. */
    async remove(enrollmentId: string) {
      if (markedForRemoval !== enrollmentId) {
        setMarkedForRemoval(enrollmentId);
        return;
      }
      await run(enrollmentId, async () => {
        await unenrollTotpFactor({ user, enrollmentId });
        setMarkedForRemoval("");
        showNotification("Factor TOTP eliminado.", "warning");
      });
    },
  };
}
