import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import type { OperationsBoardProps } from "./boardProps";
import RestaurantOperationsBoard from "./RestaurantOperationsBoard";

const show = prepareTestPage();
const orders = [
  { id: "m4", orderNumber: "R-1", restaurantSource: "table", tableLabel: "Mesa 4" },
  { id: "d1", orderNumber: "R-2", restaurantSource: "delivery", customerName: "Ana Ruiz", restaurantStatus: "ready" },
  { id: "m7", orderNumber: "R-3", restaurantSource: "table", tableLabel: "Mesa 7", restaurantStatus: "canceled" },
].map((order) => readRestaurantOrder(order));

const open = (props: OperationsBoardProps = {}) => show(<RestaurantOperationsBoard orders={orders} {...props} />);
const listCards = () => [...document.querySelectorAll("article")].map((card) => card.getAttribute("aria-label"));
const listAreas = () =>
  [...document.querySelectorAll("[data-quorvi-operation-area-filter] [role=radio]")].map((area) => area.textContent);

test("everybody sees the areas of their work, with what is open in each", () => {
  open();
  expect(listAreas()).toEqual(["Pedidos2", "Cocina2", "Mesas1", "Domicilios1", "Para llevar0"]);
  expect(listCards()).toEqual(["Mesa 4"]);
  open({ capabilities: { kitchen: true } });
  expect(listAreas()).toEqual(["Cocina2"]);
  expect(find("h1").textContent).toBe("Cocina");
});

test("an order is voided for a reason, which stays typed until the cloud has taken it", async () => {
  const onStatusChange = vi.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  open({ onStatusChange });
  click(findButton("Anular orden"));
  const reason = find<HTMLTextAreaElement>("textarea");
  insert(reason, "  ");
  expect(findButton("Confirmar anulación").disabled).toBe(true);
  insert(reason, "Se fueron");
  await act(async () => findButton("Confirmar anulación").click());
  expect(reason.value).toContain("Se fueron");
  await act(async () => findButton("Confirmar anulación").click());
  expect(document.querySelector("textarea")).toBeNull();
  expect(onStatusChange).toHaveBeenCalledWith(orders[0], "canceled", {
    reason: "Se fueron",
    cancellationType: "cancel",
  });
});

test("an order that somebody asks for is shown wherever it is, and once it is told that it can't be", () => {
  const onFocusUnavailable = vi.fn();
  const ask = (orderId: string, nonce: string, refreshSettled = true) =>
    open({ onFocusUnavailable, focusRequest: { orderId, nonce, refreshSettled } });
  ask("d1", "1");
  expect(find("h1").textContent).toBe("Domicilios");
  expect(find("article[aria-current=true]").getAttribute("aria-label")).toBe("Ana Ruiz");
  ask("m7", "2");
  expect(listCards()).toEqual(["Mesa 7"]);
  ask("gone", "3", false);
  expect(onFocusUnavailable).not.toHaveBeenCalled();
  ask("gone", "3");
  ask("gone", "3");
  expect(onFocusUnavailable.mock.calls.map(([, details]) => details)).toEqual([{ reason: "not_loaded" }]);
});
