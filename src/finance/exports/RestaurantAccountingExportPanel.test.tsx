/*
 * Clicks through the panel with a mocked client and compares what the page and the notifications
 * say, then checks the CSV builder by itself. The first test is one long sequence: its clicks
 * share a queue of two answers, so their order decides which request succeeds and which one fails.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { RestaurantAccountingExportPanel } from "./RestaurantAccountingExportPanel";
import { buildRestaurantAccountingCsv } from "./restaurantAccountingCsv";

const show = prepareTestPage();

const context = { ownerUid: "ana", storeId: "s1", profileId: "" };
const totals = { saleCount: 2, total: 35_000, refundedAmount: 0, netCollected: 35_000 };

test("the last answer stays in sight when the next one fails, and who can't save it is told", async () => {
  // Each request takes one from the front: the first answer is whole, the second is cut short, and
  // the third request finds the queue empty and throws.
  const answers = [
    { export: { totals, coverage: { truncated: false, includedCount: 2 }, rows: [] } },
    { export: { totals, coverage: { truncated: true } } },
  ];
  const restaurantAccountingExport = vi.fn(async () => {
    const answer = answers.shift();
    if (!answer) throw new Error("La nube no responde.");
    return answer;
  });
  const showNotification = vi.fn();
  const props = { client: { restaurantAccountingExport }, callableContext: context, showNotification };
  const readPage = () => document.body.textContent;
  show(<RestaurantAccountingExportPanel enabled {...props} />);
  click(findButton("90 días"));
  const prepare = findButton("Preparar exportación");
  // Two clicks in a row have to end in a single request. A second one would already use up the
  // truncated answer.
  await act(async () => {
    prepare.click();
    prepare.click();
  });
  expect(readPage()).toContain("2 cobros del restaurante incluidos sin datos personales.");
  expect(restaurantAccountingExport.mock.calls).toEqual([[{ ...context, periodDays: 90 }]]);

  await act(async () => findButton("Actualizar").click());
  expect(readPage()).toContain("Cobertura parcial: se alcanzó el límite de 1.000 cobros.");
  await act(async () => findButton("Actualizar").click());
  expect(showNotification).toHaveBeenLastCalledWith("La nube no responde.", "error");

  // The notification has to be the panel's own Spanish sentence, not the text of this error.
  vi.spyOn(URL, "createObjectURL").mockImplementation(() => {
    throw new Error("There is no room for the file.");
  });
  await act(async () => findButton("CSV").click());
  expect(showNotification).toHaveBeenLastCalledWith("No se pudo guardar el archivo.", "error");
});

test("only restaurants have it", () => {
  show(<RestaurantAccountingExportPanel enabled={false} showNotification={vi.fn()} />);
  expect(document.body.textContent).toBe("");
});

test("every cell of the table is quoted, and nothing follows its last line", () => {
  const row = {
    saleId: "v1",
    orderReference: 'Mesa "2"',
    total: 12_500.5,
    fiscal: { status: "issued" },
    payments: [
      { method: "Efectivo", amount: 10_000 },
      { method: "Tarjeta", amount: 2_500.5 },
    ],
  };
  // Quotes inside a cell come out doubled, and the two payments share one cell, joined by a bar.
  const [header, first, second, ...others] = buildRestaurantAccountingCsv({ rows: [row, {}] }).split("\r\n");
  expect(header).toMatch(/^"saleId","occurredAt",.*"paymentMethods","fiscalStatus","taxTreatment"$/);
  expect(first).toBe(
    '"v1","","Mesa ""2""","","","","","","","","12500.5","","","Efectivo:10000|Tarjeta:2500.5","issued",""',
  );
  // An empty record still fills all 16 columns. A line break after it would leave an empty text in
  // `others`.
  expect([second, others]).toEqual([Array(16).fill('""').join(","), []]);
});
