/*
 * Renders the hook in a component that shows nothing and copies its result to a variable of the
 * module, where the test reads it after each rendering.
 */
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { ListedCustomer } from "../customerList";
import { createCustomerReader } from "./customerReader";
import { useFoundCustomers } from "./useFoundCustomers";

const show = prepareTestPage();
const reader = createCustomerReader();
/**
 * Zoila is the last of 201 names, both here and in the order "az", so the first 60 can't include
 * her.
 */
const names = [...Array.from({ length: 200 }, (_, number) => `Ana ${number}`), "Zoila"];
const customers = names.map((name): ListedCustomer => ({ id: name, name }));
const wanted = { customers, sort: "az", history: { orders: [], sales: [], layaways: [] } } as const;
let found: readonly ListedCustomer[] = [];

function Found({ typed }: { typed: string }) {
  found = useFoundCustomers(reader, wanted, typed);
  return null;
}

test("a page that opens with a name to look for finds it among all, not among the first ones only", () => {
  vi.useFakeTimers();
  show(<Found typed="" />);
  expect(found).toHaveLength(60);
  show(<Found typed="zoila" />);
  expect(found.map(({ name }) => name)).toEqual(["Zoila"]);
});
