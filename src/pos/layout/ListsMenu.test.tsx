/*
 * Checks the number on the lists button at its edges: absent at 0, exact at 99, capped at 100. It
 * also checks that opening the menu removes that number and leaves the count to the entry.
 */
import { Inbox } from "lucide-react";
import { act } from "react";
import { expect, test } from "vitest";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ListsMenu } from "./ListsMenu";

const show = prepareTestPage();
const readCount = () => document.querySelector("[data-quorvi-pos-lists-count]")?.textContent;

test.each([
  { pendingCount: 0, count: undefined },
  { pendingCount: 99, count: "99" },
  { pendingCount: 100, count: "99+" },
])("of $pendingCount that wait, the closed button tells $count", ({ pendingCount, count }) => {
  const entries = [{ label: "Pedidos por asesor", icon: Inbox, count: pendingCount, open() {} }];
  show(<ListsMenu label="Listas" entries={entries} pendingCount={pendingCount} />);
  expect(readCount()).toBe(count);
  act(() => find("[data-quorvi-pos-lists-button]").click());
  expect(readCount()).toBeUndefined();
  // The entry isn't capped like the button: 100 reads "Pedidos por asesor100" here, while 0 adds
  // nothing to the label.
  expect(find("[role=menuitem]").textContent).toBe(`Pedidos por asesor${pendingCount || ""}`);
});
