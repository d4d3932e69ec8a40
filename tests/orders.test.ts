import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("somebody on the phone with a customer finds the order by a scrap of the name, also after it was cancelled", async ({
  openTill,
}) => {
  const owner = await createOwner("orders@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const order = {
    ...{ storeId: "la-esquina", status: "pending_shipping", paymentMethod: "Contra entrega", total: 93_000 },
    ...{ date: "2026-03-05T15:00:00.000Z", items: [{ name: "Desayuno sorpresa", price: 93_000, quantity: 1 }] },
  };
  await cloud.write("orders", "waiting", { ...order, id: "waiting", customerName: "Martín Gómez" });
  const cancellation = { status: "canceled", cancellationReason: "Se mudó de ciudad" };
  await cloud.write("orders", "gone", { ...order, ...cancellation, id: "gone", customerName: "José Peñaranda" });

  const page = await openTill(owner);
  await page.getByRole("button", { name: "Pedidos", exact: true }).click();
  await page.getByRole("button", { name: "Martín Gómez" }).waitFor();

  await page.getByRole("button", { name: "Todos los pedidos" }).click();
  const all = page.getByRole("dialog", { name: "Todos los pedidos" });
  await all.getByRole("button", { name: "Anulados" }).click();
  await all.getByLabel("Buscar pedidos").fill("penar");
  await all.getByRole("button", { name: "José Peñaranda" }).waitFor();
  await all.getByRole("button", { name: "Anulado", exact: true }).click();
  await page.getByRole("dialog", { name: "Auditoría de anulación" }).getByText("Se mudó de ciudad").waitFor();
});
