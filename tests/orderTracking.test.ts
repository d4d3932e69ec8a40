import { accountUid } from "../backend/auth/samplePeople";
import { PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

test("a buyer finds an order by telephone on another device, and sees what the store does with it", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("order-tracking@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const settings = { catalogEnabled: true, catalogPaymentsEnabled: true, catalogWhatsapp: "3001234567" };
  await cloud.write("stores", "la-esquina", settings);
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const page = await (await openDevice(PHONE)).newPage();
  await page.goto(getCatalogPath(owner));
  await page.getByRole("button", { name: "Consulta el estado de tu pedido" }).tap();
  const tracking = page.getByRole("dialog", { name: "Estado de tu pedido" });
  await tracking.getByText("No hay pedidos para mostrar.").waitFor();
  await tracking.getByRole("searchbox").fill(" 309 512 7740 ");
  await tracking.getByRole("button", { name: "Buscar" }).tap();
  await tracking.getByRole("button", { name: /^Orden.*Esperando transferencia/ }).tap();
  await tracking.getByText("La direccion completa solo se muestra").waitFor();

  const orderId = `transferencia-${accountUid(owner.email)}`;
  await cloud.write("orders", orderId, { status: "shipped", shippedAt: new Date().toISOString() });
  await tracking.getByRole("button", { name: "Actualizar" }).tap();
  await tracking.getByText("Enviado", { exact: true }).first().waitFor();
  await page.goBack();
  await tracking.getByText("Historial de pedidos").waitFor();
  await page.goBack();
  await tracking.waitFor({ state: "hidden" });
  await page.getByRole("searchbox", { name: "Buscar producto" }).waitFor();
});
