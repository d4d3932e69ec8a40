import { test } from "./browserTest";
import { createOwner } from "./signIn";

test("a shop that tries out electronic invoices makes one by hand, once", async ({ openTill }) => {
  const page = await openTill(await createOwner("invoice-pilot@quorvi.test"));
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "PRUEBAS FACTURA ELECTRONICA" }).click();
  const form = page.getByRole("dialog", { name: "PRUEBAS FACTURA ELECTRONICA" });
  const typed = {
    "Número de factura": "SETP990005",
    "Número de documento": "52111222",
    "Nombre del cliente": "Ana Torres",
    "Correo electrónico": "ana@tienda.co",
    Subtotal: "200000.00",
    IVA: "38000.00",
    Total: "238000.00",
  };
  for (const [label, value] of Object.entries(typed)) await form.getByLabel(label, { exact: true }).fill(value);
  await form.getByRole("button", { name: "Crear factura" }).click();
  await form.getByText("HTTP 201 · Respuesta recibida").waitFor();
  await form.getByText('"numero_factura": "SETP990005"').waitFor();
  await form.getByRole("button", { name: "Crear factura" }).click();
  await form.getByText("HTTP 409 · El servidor devolvió un error").waitFor();

  await page.goBack();
  await page.getByRole("button", { name: "PRUEBAS FACTURA ELECTRONICA" }).click();
  await form.getByText("Sin peticiones enviadas.").waitFor();
});
