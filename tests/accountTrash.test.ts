/*
 * Follows a deletion and its undoing from two sessions at once: the owner's till, which sells, and
 * the maker's, which deletes and restores. The till stays open during the deletion because it must
 * be told of it, and a newly opened one proves that the restored account can sell.
 */
import type { Page } from "playwright-core";
import { ONE_STEP, test } from "./browserTest";
import { makers } from "./makers";
import { openClientAccount } from "./openClientAccount";
import { createOwner, openStore } from "./signIn";

/** Before an account with sales is deleted, the button can only be pressed after ten seconds. */
const TIME_TO_THINK = { timeout: 10_000 + ONE_STEP.timeout };

test("a maker deletes a client's account, brings it back, and its owner sells there again", async ({ openTill }) => {
  const owner = await createOwner("deleted-client@quorvi.test");
  const till = await openTill(owner);
  // This sale gives the account the recorded activity that the dialog below asks about.
  await sell(till);

  await createOwner(makers.trash.email);
  const maker = await openTill(makers.trash);
  const account = await openClientAccount(maker, owner.email);
  await account.getByRole("button", { name: "Eliminar cuenta" }).click();
  const question = maker.getByRole("dialog", { name: "Cuenta con actividad registrada" });
  await question.getByText(/quedarán restaurables durante 45 días/).waitFor();
  await question.getByRole("button", { name: "Eliminar y respaldar" }).click(TIME_TO_THINK);
  // Both are told for seconds alone, and either may hear of it first.
  await Promise.all([
    maker.getByText("Cuenta eliminada y respaldada en la papelera durante 45 días").waitFor(),
    till.getByText("La Esquina fue eliminada desde otro dispositivo.").waitFor(),
  ]);

  await maker.getByRole("button", { name: /^Papelera/ }).click();
  const trash = maker.getByRole("dialog", { name: "Papelera de cuentas" });
  // Picked by the owner's email, so that backups of other accounts in the list don't match.
  const backup = trash.getByRole("listitem").filter({ hasText: owner.email });
  await backup.getByText(/^Actividad respaldada: \d+ ventas y \d+ pedidos$/).waitFor();
  await backup.getByRole("button", { name: "Restaurar" }).click();
  await maker.getByText("Cuenta restaurada correctamente").waitFor();
  // A restored account must also leave the trash.
  await backup.waitFor({ state: "detached" });

  const reopened = await openTill(owner);
  await openStore(reopened).waitFor();
  await sell(reopened);
});

/**
 * Returns only once the sale's number is shown, so the next step can't overtake a sale that is
 * still being processed.
 */
async function sell(till: Page): Promise<void> {
  await till.getByRole("button", { name: "Agregar Agua 600 ml al carrito" }).click();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText(/^Venta QV-/).waitFor();
}
