import type { SeededChoice } from "../../../../core/runtime/testing/seededChoice";
import type { Device } from "../device";
import type { Lab } from "./lab";

type Happening = (lab: Lab, device: Device, choose: SeededChoice) => unknown;

const MOST_ANSWERS = 8;
const LONGEST_PAUSE_MS = 60_000;
const SEVEN_YEARS_MS = 7 * 365 * 24 * 60 * 60_000;

/** What happens to a device by itself. Without a network most of it can't. */
const happenings: Record<string, Happening> = {
  "loses its network": (_, device) => device.setOnline(false),
  // Nobody reaches the cloud with a clock that is years late.
  "has its clock set right, and a network again"(_, device) {
    device.fastMs = 0;
    device.setOnline(true);
  },
  "loses its power, and wakes up years ago without a network"(lab, device) {
    device.setOnline(false);
    device.fastMs = -SEVEN_YEARS_MS;
    return lab.restart(device);
  },
  "starts again": (lab, device) => lab.restart(device),
  "does nothing for a while": (lab, _, choose) => lab.clock.jump(choose.number(LONGEST_PAUSE_MS)),
  sends: (lab, device) => device.isOnline && lab.send(device),
  hears: (lab, device) => device.isOnline && lab.hear(device),
  "reads its lists": (lab, device) => device.isOnline && lab.readAll([device]),
  async "is switched off before it hears that something has arrived"(lab, device, choose) {
    if (!device.isOnline) return;
    await device.untilAnswerLost(choose.number(MOST_ANSWERS), () => device.application.synchronise());
    device.setOnline(false);
    await lab.restart(device);
  },
};

/** Lets something happen to the device, and returns what it was. */
export async function changeNetwork(lab: Lab, device: Device, choose: SeededChoice): Promise<string> {
  const what = choose.of(Object.keys(happenings));
  await happenings[what]?.(lab, device, choose);
  return what;
}
