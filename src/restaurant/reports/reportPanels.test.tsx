/*
 * Renders the analytics panel and the multi-site panel into a test page and checks what a person
 * sees and sets off there. The summaries go through the real readers from deliberately sparse
 * input, so the tests also cover what the readers fill in for absent fields. The callbacks are
 * mocks: they show what a click would ask of the application, and nothing is fetched.
 */
import { expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { RestaurantAnalyticsPanel } from "./RestaurantAnalyticsPanel";
import { RestaurantMultiSitePanel } from "./RestaurantMultiSitePanel";
import { readAnalyticsSummary, readMultiSiteSummary } from "./restaurantSummaries";

const show = prepareTestPage();
const readPage = () => document.body.textContent;
const chooseOption = (label: string) => {
  const options = [...document.querySelectorAll<HTMLElement>('[role="radio"]')];
  click(options.find(({ textContent }) => textContent === label) ?? find(`No option is called ${label}`));
};

test("figures are read when somebody asks for them, and each breakdown counts in words that fit", () => {
  const onRefresh = vi.fn();
  // Sopa has one order and one item, so both words must be singular. Otro has quantity 0, so its
  // row must leave out the items and still put "pedidos" in the plural.
  const products = [
    { id: "soup", label: "Sopa", orders: 1, quantity: 1, revenue: 0 },
    { id: "tip", label: "Otro", orders: 2, quantity: 0, revenue: 0 },
  ];
  const profitability = { rows: [{ ...products[0], missingReason: "Sin receta" }] };
  const summary = readAnalyticsSummary({ products, profitability });
  const panel = { loading: false, summary, onRefresh };
  show(<RestaurantAnalyticsPanel {...panel} allowed={false} />);
  expect(readPage()).toBe("");
  show(<RestaurantAnalyticsPanel {...panel} allowed />);
  chooseOption("90 días");
  // Choosing a period only changes the selection. The request waits for the button, which then
  // passes on the chosen 90.
  expect(onRefresh).not.toHaveBeenCalled();
  click(findButton("Actualizar"));
  expect(onRefresh).toHaveBeenCalledWith(90);
  expect([...document.querySelectorAll("li")].map((row) => row.textContent)).toEqual([
    expect.stringMatching(/^Sopa1 pedido · 1 ítem\$/),
    expect.stringMatching(/^Otro2 pedidos\$/),
  ]);
  // Both revenues are 0, yet the first row's bar must keep a width of 2%.
  expect(find<HTMLElement>("li [style]").style.width).toBe("2%");
  chooseOption("Rentabilidad");
  expect(find("li").textContent).toContain("Sin receta");
  chooseOption("Horas");
  expect(readPage()).toContain("No hay datos en este desglose para el periodo.");
});

test("another restaurant of the account opens from its card, and one alone is compared with nothing", () => {
  const onOpenSite = vi.fn();
  const sites = [
    { id: "fogon", name: "El Fogón" },
    { id: "terrace", name: "La Terraza" },
  ];
  const panel = { allowed: true, currentStoreId: "fogon", loading: false, onRefresh: vi.fn(), onOpenSite };
  const summary = readMultiSiteSummary({ sites, coverage: { restaurantSiteCount: 2 } });
  // The summary counts two restaurants, but only one is available here, and that alone must leave
  // the page empty.
  show(<RestaurantMultiSitePanel {...panel} summary={summary} availableSites={sites.slice(1)} />);
  expect(readPage()).toBe("");
  show(<RestaurantMultiSitePanel {...panel} summary={summary} availableSites={sites} />);
  const buttons = [...document.querySelectorAll<HTMLElement>("li button")];
  expect(buttons.map((button) => button.getAttribute("aria-label"))).toEqual(["Cambiar a la sede La Terraza"]);
  click(buttons[0] as HTMLElement);
  expect(onOpenSite).toHaveBeenCalledWith(expect.objectContaining({ id: "terrace" }));
  // The sites were given without any profitability, so the margin shown is the 0 that the reader
  // filled in.
  expect(find("li").textContent).toContain("Margen estimado0%");
});
