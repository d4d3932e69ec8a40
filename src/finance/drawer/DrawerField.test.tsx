import { useState } from "react";
import { expect, test } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { DrawerField, useDrawerChoice } from "./DrawerField";
import { listReachableDrawers, type ReachableDrawer } from "./reachableDrawers";

const show = prepareTestPage();

const shifts = [
  { id: "of-bea", profileId: "bea", profileName: "Bea", status: "open" },
  { id: "of-alma", profileId: "alma", profileName: "Alma", status: "open" },
  { id: "counted", profileId: "ciro", profileName: "Ciro", status: "closed" },
];

interface WindowProps {
  drawers: readonly ReachableDrawer[];
  money?: "leaves" | "arrives";
  proposed?: string;
}

function Window({ drawers, money = "leaves", proposed }: WindowProps) {
  const [amount, setAmount] = useState("");
  const drawer = useDrawerChoice(drawers, { money, amount: Number(amount), proposed });
  return (
    <>
      <input value={amount} onChange={({ target }) => setAmount(target.value)} />
      <DrawerField {...drawer} />
      <output>{drawer.shiftId}</output>
    </>
  );
}

const read = () => [document.querySelector("button")?.textContent, find("output").textContent];

test("money leaves one's own drawer if it holds as much, until somebody says otherwise", () => {
  const drawers = listReachableDrawers(shifts, "alma", 100_000);
  show(<Window drawers={drawers} />);
  expect(read()).toEqual(["De la caja de Alma", "of-alma"]);
  insert(find("input"), "100001");
  expect(read()).toEqual(["No sale de una caja abierta", ""]);
  click(find("button"));
  click(findButton("De la caja de Bea"));
  expect(read()).toEqual(["De la caja de Bea", "of-bea"]);
  // She has counted it in the meantime.
  show(<Window drawers={drawers.filter(({ isOwn }) => isOwn)} />);
  expect(read()).toEqual(["No sale de una caja abierta", ""]);
});

test.each([
  { who: "somebody without a drawer", profileId: "ciro", shown: ["No entra a una caja abierta", ""] },
  { who: "whoever does it for Bea", profileId: "alma", proposed: "of-bea", shown: ["A la caja de Bea", "of-bea"] },
])("$who is proposed '$shown.0'", ({ profileId, proposed, shown }) => {
  const drawers = listReachableDrawers(shifts, profileId);
  show(<Window drawers={drawers} money="arrives" proposed={proposed} />);
  expect(read()).toEqual(shown);
});

test("nobody reads of drawers while none is open", () => {
  show(<Window drawers={listReachableDrawers(shifts.slice(2), "ciro")} />);
  expect(read()).toEqual([undefined, ""]);
});
