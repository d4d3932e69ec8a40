import { accountUid } from "../../../../backend/auth/samplePeople";
import { addSampleRestaurant, SAMPLE_RESTAURANT_ID } from "../../../../backend/samples/restaurant/sampleRestaurant";
import { type Backend, startBackend } from "../../../../backend/startBackend";
import type { StartApplication } from "./buildApplication";
import { Clock } from "./clock";
import { Device } from "./device";

export interface Kitchen {
  backend: Backend;
  clock: Clock;
  /** In the order of their names. Each has its own storage, and its own way to the cloud. */
  devices: Device[];
  close(): Promise<void>;
}

export const OWNER = "rosa@quorvi.test";

/** The restaurant "El Fogón" in the middle of an evening (`backend/samples/restaurant/evening.ts`), open on these devices. */
export async function openKitchen(startApplication: StartApplication, names: readonly string[]): Promise<Kitchen> {
  const clock = new Clock();
  const backend = await startBackend({ port: 0 });
  await addSampleRestaurant(backend.database, { uid: accountUid(OWNER), name: "Rosa", email: OWNER });
  const devices: Device[] = [];
  for (const name of names) {
    const device = await Device.open({ name, startApplication, clock, fastMs: 0, backend });
    devices.push(device);
    await device.application.signIn(OWNER);
    await device.application.openStore(SAMPLE_RESTAURANT_ID);
    await device.application.loadLists();
  }
  return {
    backend,
    clock,
    devices,
    async close() {
      for (const device of devices) device.close();
      await backend.close();
      clock.stop();
    },
  };
}
