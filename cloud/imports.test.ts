import { beforeAll, expect, test } from "vitest";
import { beginJob, REQUEST_TABLE } from "../backend/catalogImport/importJobs";
import { accountDataPath, PlainDocuments } from "../backend/plainDocuments";
import { documentId } from "./database/places";

process.env.GCLOUD_PROJECT = `imports-${crypto.randomUUID()}`;
process.env.QUORVI_SECRETS_KEY = "only-here";
const { imports } = await import("./imports");
const { openProject } = await import("./project");

type Event = Parameters<typeof imports.readImports.run>[0];
let database: ReturnType<typeof openProject>["database"];
beforeAll(() => {
  ({ database } = openProject());
});

test("a store reads how its import ended, however often Google asks for it, and nobody reads what is Google's own", async () => {
  const batch = { url: "http://169.254.169.254/computeMetadata/v1/", batchSize: 100, cursorOffset: 0 };
  const jobId = await database.change((draft) => beginJob(draft, { ownerUid: "ana", storeId: "s1" }, batch));
  const event = { params: { id: documentId(REQUEST_TABLE, `ana/${jobId}`) } } as unknown as Event;
  for (const _delivery of [1, 2]) await imports.readImports.run(event);
  const jobs = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).find("catalog_import_jobs", { storeId: "s1" }),
  );
  const message = "Quorvi solo puede leer páginas públicas de internet.";
  expect(jobs).toMatchObject([[jobId, { status: "failed", message }]]);
});
