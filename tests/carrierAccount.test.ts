/*
 * Takes a seller on a phone from a refused login, through the carrier's sign-up page in a frame,
 * to a connected account. Asking for a quote is the first and the last step: it leads to the
 * connection form at first, and to the quote itself once the account is connected.
 */
import { PHONE, test } from "./browserTest";
import { createOwner } from "./signIn";

test("who quotes a parcel without an account at 99Envios creates one on the way, and connects it", async ({
  openTill,
}) => {
  const page = await openTill(await createOwner("carrier-account@quorvi.test"), PHONE);
  const askForQuote = () => page.getByRole("button", { name: "Cotiza Envio" }).tap();
  await askForQuote();
  const account = page.getByRole("dialog", { name: "Conecta 99Envios con Quorvi" });
  // Types only the password. The e-mail is filled in once, so the form has to keep it through the
  // refused attempt and the visit to the sign-up page.
  const connect = async (password: string) => {
    await account.getByLabel("Contraseña").fill(password);
    await account.getByRole("button", { name: "Conectar cuenta" }).tap();
  };
  await account.getByLabel("Correo de 99Envios").fill("laesquina@correo.co");
  await connect("Todavia-no");
  await account.getByText(/Codigo 99Envios: 401\.$/).waitFor();

  await account.getByRole("button", { name: "Crear cuenta" }).tap();
  await page.getByRole("button", { name: "Entendido", exact: true }).tap();
  // The sign-up page is a document of its own, which locators of the outer page don't search. Its
  // button has the same name as the one that led here.
  const portal = page.frameLocator('iframe[title="Crear cuenta 99Envios"]');
  await portal.getByLabel("Correo").fill("laesquina@correo.co");
  await portal.getByLabel(/^Contraseña/).fill("Ahora-si-2026");
  await portal.getByRole("button", { name: "Crear cuenta" }).tap();
  await portal.getByText(/^Tu cuenta está lista\./).waitFor();
  await page.getByRole("button", { name: "Continuar" }).tap();

  await connect("Ahora-si-2026");
  await page.getByText(/^Cuenta 99Envios conectada: .+@correo\.co\.$/).waitFor();
  await askForQuote();
  await page.getByRole("dialog", { name: "Cotiza Envio 99Envios" }).waitFor();
});
