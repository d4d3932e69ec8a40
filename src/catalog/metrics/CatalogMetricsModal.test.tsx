/*
 * Checks the statistics window against a client whose answers the test releases by hand, and the
 * heights of the chart's bars. Holding the answers back makes it possible to let them arrive in
 * the wrong order.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import CatalogMetricsModal from "./CatalogMetricsModal";
import { getDayHeights } from "./catalogMetrics";

const show = prepareTestPage();

test("the figures are those of the period that was chosen last, and an error goes with the next answer", async () => {
  // Holds the resolver of the latest request for each period. A new request for the same period
  // replaces it.
  const waiting = new Map<number, (summary: object | Promise<never>) => void>();
  const getCatalogAnalyticsSummary = vi.fn(
    ({ periodDays }) => new Promise((resolve) => waiting.set(periodDays, resolve)),
  );
  const answer = (periodDays: number, summary: object | Promise<never>) =>
    act(async () => waiting.get(periodDays)?.(summary));
  const source = { ownerUid: "ana", storeId: "s1", profileId: "p1" };
  const client = { getCatalogAnalyticsSummary } as never;
  show(<CatalogMetricsModal isOpen onClose={vi.fn()} client={client} {...source} />);
  const dialog = find('[role="dialog"]');
  expect(getCatalogAnalyticsSummary).toHaveBeenLastCalledWith({ ...source, periodDays: 30 });

  click(findButton("7 días"));
  await answer(7, {
    totals: { visits: 1_234 },
    conversionRate: 12.345,
    sources: [{ source: "kiosk", visits: 9 }],
    days: null,
  });
  // The answer for 30 days arrives after the one for 7, and must not replace its figures.
  await answer(30, { totals: { visits: 99_999 } });
  for (const text of ["1.234", "12,3% de visitas", "Otros", "Aún no hay vistas de productos en este periodo."]) {
    expect(dialog.textContent).toContain(text);
  }

  click(findButton("90 días"));
  // An error without a code shows its own message, while these two codes give the general text.
  const failures = [
    { error: new Error("No tienes acceso."), told: "No tienes acceso." },
    ...["functions/unavailable", "functions/internal"].map((code) => ({
      error: Object.assign(new Error("El pago no respondió."), { code }),
      told: "No se pudieron consultar las métricas del catálogo.",
    })),
  ];
  for (const { error, told } of failures) {
    // Resolving with a rejected promise makes the request fail.
    await answer(90, Promise.reject(error));
    expect(find('[role="alert"]').textContent).toBe(told);
    expect(dialog.textContent).not.toContain("1.234");
    // Asks again for 90 days, so that the next answer has a request to settle.
    click(findButton("Actualizar métricas"));
  }
  await answer(90, { totals: null, sources: null, days: [{ date: "ayer" }] });
  expect(dialog.textContent).toContain("Aún no hay tráfico en este periodo.");
  expect(document.querySelector('[role="alert"]')).toBeNull();
});

test.each([
  { visits: [0, 0], heights: [2, 2] },
  { visits: [1, 1_000, 500, 0], heights: [8, 100, 50, 2] },
])("$visits visits are $heights per cent high", ({ visits, heights }) => {
  // With 1,000 as the most, one visit would be 0.1 per cent high and is raised to 8. A day without
  // visits gets 2.
  expect(getDayHeights(visits.map((count) => ({ visits: count })))).toEqual(heights);
});
