import { useState } from "react";
import { expect, test } from "vitest";
import { formatMoney } from "../../core/rules/money";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { DrawerField, useDrawerChoice } from "./DrawerField";
import { listPaidDrawers, listReachableDrawers, offerDrawers, type ReachableDrawer } from "./reachableDrawers";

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
  { who: "whoever takes more than there was", profileId: "alma", shown: ["A la caja de Alma", "of-alma"] },
  { who: "whoever does it for Bea", profileId: "alma", proposed: "of-bea", shown: ["A la caja de Bea", "of-bea"] },
])("$who is proposed '$shown.0'", ({ profileId, proposed, shown }) => {
  const drawers = listReachableDrawers(shifts, profileId, 50_000);
  show(<Window drawers={drawers} money="arrives" proposed={proposed} />);
  insert(find("input"), "80000");
  expect(read()).toEqual(shown);
});

const payOutBefore = (days: number) => {
  return { drawerPurpose: "purchase", date: new Date(Date.now() - days * 86_400_000).toISOString() };
};

test("what a drawer paid weeks ago isn't proposed for today's purchase of the same amount, and is forgotten after months", () => {
  const finances = [
    { id: "greens", note: "Verduras", amount: 50_000, ...payOutBefore(35) },
    { id: "older", note: "Frutas", amount: 50_000, ...payOutBefore(90) },
  ];
  show(<Window drawers={listPaidDrawers(finances)} />);
  insert(find("input"), "50000");
  expect(read()).toEqual(["No ha salido de la caja", ""]);
  click(find("button"));
  expect(document.body.textContent).toContain("Verduras");
  expect(document.body.textContent).not.toContain("Frutas");
});

test("what a restaurant's drawer has paid before is proposed for the same amount, and can be chosen for any", () => {
  // Bought on a Monday morning, and entered on the next.
  const payOut = payOutBefore(7.2);
  const finances = [
    { id: "chicken", note: "Pollo", amount: 28_000, ...payOut },
    { id: "ice", note: "Hielo", amount: 9_000, ...payOut },
    { id: "used", note: "Papa", amount: 5_000, ...payOut },
    { id: "potatoes", drawerPayoutId: "used", drawerPaidAmount: 5_000 },
  ];
  show(<Window drawers={listPaidDrawers(finances)} />);
  expect(read()).toEqual(["No ha salido de la caja", ""]);
  insert(find("input"), "28000");
  expect(read()).toEqual([expect.stringMatching(/^Ya salió de la caja: Pollo, \$\s28\.000$/), "chicken"]);
  click(find("button"));
  expect(document.body.textContent).not.toContain("Papa");
  click(findButton("No ha salido de la caja"));
  expect(read()).toEqual(["No ha salido de la caja", ""]);
  click(find("button"));
  click(findButton(`Ya salió de la caja: Pollo, ${formatMoney(28_000)}`));
  expect(document.querySelector("p")).toBeNull();
  insert(find("input"), "0");
  expect(find("p").textContent).toBe(`Los otros ${formatMoney(252_000)} salen de la cuenta Efectivo.`);
});

test("what was missing in a person's last count can be named as paid before, also while other drawers are open", () => {
  const count = (id: string, profileName: string, hoursAgo: number) => {
    const endTime = new Date(Date.now() - hoursAgo * 60 * 60_000).toISOString();
    return { id, profileId: profileName, profileName, status: "closed", endTime, difference: -24_700 };
  };
  const counted = [count("evening", "Bea", 1), count("noon", "Bea", 7), count("march", "Eva", 2_000)];
  for (const { turns, proposed } of [
    { turns: counted, proposed: ["No sale de una caja abierta", ""] },
    { turns: [...shifts, ...counted], proposed: ["De la caja de Alma", "of-alma"] },
  ]) {
    show(<Window key={turns.length} drawers={listReachableDrawers(turns, "alma")} />);
    insert(find("input"), "25000");
    expect(read()).toEqual(proposed);
    click(find("button"));
    click(findButton("De la caja de Bea, antes del cierre"));
    expect(read()).toEqual(["De la caja de Bea, antes del cierre", "evening"]);
  }
});

test.each([
  { money: "leaves", difference: -24_700, amount: 25_000, isOffered: true },
  { money: "leaves", difference: -80_000, amount: 25_000, isOffered: true },
  { money: "leaves", difference: -20_000, amount: 25_000, isOffered: false },
  { money: "leaves", difference: 25_000, amount: 25_000, isOffered: false },
  { money: "arrives", difference: 25_300, amount: 25_000, isOffered: true },
  { money: "arrives", difference: -25_000, amount: 25_000, isOffered: false },
  { money: "leaves", difference: 0, amount: 0, isOffered: false },
] as const)("a count that was off by $difference is offered for $amount that $money: $isOffered", (counted) => {
  const { difference, isOffered, ...moved } = counted;
  const drawer = { shiftId: "evening", name: "Bea", isOwn: false, isCounted: true, difference };
  expect(offerDrawers([drawer], moved)).toEqual(isOffered ? [drawer] : []);
});

test("nobody reads of drawers while none is open", () => {
  show(<Window drawers={listReachableDrawers(shifts.slice(2), "ciro")} />);
  expect(read()).toEqual([undefined, ""]);
});
