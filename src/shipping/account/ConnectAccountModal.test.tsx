/*
 * Submits the account form with a given outcome, closes and reopens the dialog, and then reads
 * what its fields hold. A refused connection must keep both entries, while a successful one clears
 * just the password.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { createFailure } from "../../core/backend/callableClient";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ConnectAccountModal } from "./ConnectAccountModal";

const show = prepareTestPage();

const emailField = () => find<HTMLInputElement>('input[type="email"]');
const passwordField = () => find<HTMLInputElement>('input[type="password"]');

async function connect(onConnectAccount: () => Promise<unknown>): Promise<void> {
  const host = { mayConnect: true, onClose() {}, onConnectAccount };
  show(<ConnectAccountModal isOpen {...host} />);
  emailField().type = "text"; // An e-mail field tells no selection to type at.
  insert(find('input[autocomplete="username"]'), "eva@espiga.co");
  insert(passwordField(), "Secreta-1");
  // The awaited act lets the promise settle and the form take in its outcome before the dialog
  // closes.
  await act(async () => click(findButton("Conectar cuenta")));
  // What was typed survives these two renders only if the form stays mounted while it is closed.
  show(<ConnectAccountModal isOpen={false} {...host} />);
  show(<ConnectAccountModal isOpen {...host} />);
}

const refused = "El correo o la contraseña no son correctos.";

// The code may come as text in status or as a number in providerStatus. Without either the message
// stands alone, and an empty message gives way to the default text.
test.each([
  { error: createFailure(refused, { details: { status: "401" } }), told: `${refused} Codigo 99Envios: 401.` },
  { error: createFailure(refused, { details: { providerStatus: 503 } }), told: `${refused} Codigo 99Envios: 503.` },
  { error: new Error(refused), told: refused },
  { error: new Error(""), told: "No se pudo conectar la cuenta de 99Envios." },
])("an account that can't be connected stays typed, under “$told”", async ({ error, told }) => {
  await connect(() => Promise.reject(error));
  expect(find('[role="alert"]').textContent).toBe(told);
  expect([emailField().value, passwordField().value]).toEqual(["eva@espiga.co", "Secreta-1"]);
});

test("a connected account leaves no password behind", async () => {
  await connect(async () => {});
  expect([emailField().value, passwordField().value]).toEqual(["eva@espiga.co", ""]);
});
