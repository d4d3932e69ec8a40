/*
 * Checks the dialog's waiting state and the sentences chosen for errors. Neither part needs a real
 * sign-in: the user is a plain object, and the errors go straight to the function.
 */
import { expect, test, vi } from "vitest";
import { findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { AccountSecurityDialog } from "./AccountSecurityDialog";
import { getMfaErrorMessage } from "./mfaErrorMessage";

const show = prepareTestPage();

test("who is only remembered by the device waits for the sign-in", () => {
  // Having a uid isn't enough: this object must still count as not ready.
  show(<AccountSecurityDialog user={{ uid: "ana" }} showNotification={vi.fn()} onClose={vi.fn()} />);
  expect(document.body.textContent).toContain("Preparando seguridad de la cuenta");
  expect(findButton("Esperando sesion segura")).toHaveProperty("disabled", true);
});

// The cases cover a reason in the message alone, a code that wins over the message "x", capitals
// that must not matter, and two inputs that fall back to the general sentence: an unlisted code
// and undefined.
test.each([
  [new Error("mfa-verified-email-required"), "Debes verificar el correo de la cuenta antes de activar MFA."],
  [new Error("mfa-user-not-ready"), "Espera un momento mientras Quorvi confirma la sesion segura."],
  [{ code: "auth/requires-recent-login", message: "x" }, "Vuelve a iniciar sesion y repite la operacion."],
  [{ code: "AUTH/CREDENTIAL-TOO-OLD-LOGIN-AGAIN" }, "Vuelve a iniciar sesion y repite la operacion."],
  [{ code: "auth/invalid-verification-code" }, "El codigo no es valido o ya vencio."],
  [{ code: "auth/operation-not-allowed" }, "TOTP aun no esta habilitado en Firebase Identity Platform."],
  [{ code: "auth/network-request-failed" }, "No fue posible completar la configuracion MFA."],
  [undefined, "No fue posible completar la configuracion MFA."],
])("%o reads: %s", (error, message) => {
  expect(getMfaErrorMessage(error)).toBe(message);
});
