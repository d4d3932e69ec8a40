import { doc } from "firebase/firestore";
import { expect, onTestFinished, test, vi } from "vitest";
import { startBackend } from "../../../backend/startBackend";
import { connectClient } from "../../../backend/testing/connectClient";
import { openFragileLine } from "../../../backend/testing/fragileLine";
import { shopCollection } from "../../../backend/testing/shopCollection";
import { withStore } from "../../../backend/testing/storeData";
import { readPresentDoc } from "./cloudTransaction";

test("reading the present state outlasts a line that is broken for some seconds", async () => {
  const backend = await startBackend({ port: 0 });
  const line = await openFragileLine(backend);
  const till = await connectClient(line, { email: "ana@quorvi.test" });
  onTestFinished(async () => {
    await till.close();
    line.close();
    await backend.close();
  });
  await withStore(backend, till.uid, (cloud) => cloud.merge("stores", "esquina", { name: "La Esquina" }));

  // Without pauses between the attempts, ten refused connections stand for those seconds.
  vi.spyOn(Math, "random").mockReturnValue(0);
  line.cut(10);
  const store = await readPresentDoc(doc(shopCollection(till, "stores"), "esquina"));
  expect(store.data()).toEqual({ name: "La Esquina" });
});
