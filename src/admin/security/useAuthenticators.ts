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

/** What is being added: the key is shown once, and known to nothing but this. */
interface Enrolment {
  secret?: TotpSecret;
  code: string;
}

const NOTHING_BEGUN: Enrolment = { code: "" };

export type Authenticators = ReturnType<typeof useAuthenticators>;

/**
 * The authenticator apps that guard a person's sign-in, and one that is being added:
 *
 *   none begun ── begin ──> key shown ── finish with its code ──> added
 *        └───────────── cancel, or closed ────────┘
 */
export function useAuthenticators(user: unknown, showNotification: ShowNotification) {
  const [enrolment, setEnrolment] = useState(NOTHING_BEGUN);
  /** "begin", "finish", or the id of the app that is being removed. One at a time. */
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
    // The SDK changes the person's own list: it is read anew whenever something here has changed.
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
    /** The first tap only asks whether it is meant. */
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
