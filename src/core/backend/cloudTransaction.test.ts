import { doc, setDoc } from "firebase/firestore";
import { expect, onTestFinished, test, vi } from "vitest";
import { startBackend } from "../../../backend/startBackend";
import { connectClient } from "../../../backend/testing/connectClient";
import { openFragileLine } from "../../../backend/testing/fragileLine";
import { shopCollection } from "../../../backend/testing/shopCollection";
import { readPresentDoc } from "./cloudTransaction";

test("reading the present state outlasts a line that is broken for some seconds", async () => {
  const backend = await startBackend({ port: 0 });
  const line = await openFragileLine(backend);
  const writer = await connectClient(backend, { email: "ana@quorvi.test" });
  const reader = await connectClient(line, { email: "ana@quorvi.test" });
  onTestFinished(async () => {
    await Promise.all([writer.close(), reader.close()]);
    line.close();
    await backend.close();
  });
  await setDoc(doc(shopCollection(writer, "stores"), "esquina"), { name: "La Esquina" });

  // Without pauses between the attempts, ten refused connections stand for those seconds.
  vi.spyOn(Math, "random").mockReturnValue(0);
  line.cut(10);
  const store = await readPresentDoc(doc(shopCollection(reader, "stores"), "esquina"));
  expect(store.data()).toEqual({ name: "La Esquina" });
});
