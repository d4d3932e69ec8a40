import { afterEach, beforeEach, expect, test, vi } from "vitest";

const GENERATED_AT = "2024-05-01T12:34:56.789Z";

beforeEach(() => void vi.stubEnv("VITE_FIREBASE_STORAGE_BUCKET", "shops.appspot.com"));
afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
  vi.resetModules();
});

test.each([
  [GENERATED_AT, "2024-05-01T12-34-56-789Z"],
  [" Versión: ñandú/1 ", "Version-nandu-1"],
  ["", "snapshot"],
  ["/:.#", "snapshot"],
  [`${"a".repeat(179)}-b`, `${"a".repeat(179)}-`],
])("the version %j has the file name %j", async (version, name) => {
  const { toSafeSnapshotVersion } = await import("./snapshotFiles");
  expect(toSafeSnapshotVersion(version)).toBe(name);
});

test("each file has its place in the catalog's folder, and only these places are accepted", async () => {
  const files = await import("./snapshotFiles");
  const paths = [
    files.getCatalogJsonPath(" mi tienda "),
    files.getVersionJsonPath("mi-tienda", GENERATED_AT),
    files.getManifestPath("mi-tienda"),
    files.getChunkPath("mi-tienda", 7),
    files.getVersionManifestPath("mi-tienda", GENERATED_AT),
    files.getVersionChunkPath("mi-tienda", GENERATED_AT, 12),
  ];
  expect(paths).toEqual([
    "catalog-snapshots/mi%20tienda/catalog.json",
    "catalog-snapshots/mi-tienda/versions/2024-05-01T12-34-56-789Z.json",
    "catalog-snapshots/mi-tienda/manifest.json",
    "catalog-snapshots/mi-tienda/chunks/products-007.json",
    "catalog-snapshots/mi-tienda/versions/2024-05-01T12-34-56-789Z/manifest.json",
    "catalog-snapshots/mi-tienda/versions/2024-05-01T12-34-56-789Z/chunks/products-012.json",
  ]);
  expect(paths.map(files.isSnapshotStoragePath)).not.toContain(false);

  const refused = [
    files.getChunkPath("mi-tienda", 1_000),
    files.getCatalogJsonPath("mi-tienda!"),
    "catalog-snapshots/mi-tienda/x/catalog.json",
    "catalog-snapshots/mi-tienda/catalog.json.exe",
  ];
  expect(refused.map(files.isSnapshotStoragePath)).not.toContain(true);
  const nowhere = [
    files.getManifestUrl("  "),
    files.getChunkUrl("mi-tienda", -1),
    files.getChunkPath("mi-tienda", 1.5),
  ];
  expect(nowhere).toEqual(["", "", ""]);
});

test.each([
  { server: "https://firebasestorage.googleapis.com", bucket: "shops.appspot.com", backend: "" },
  { server: "http://127.0.0.1:4400", bucket: "quorvi-local.appspot.com", backend: "http://127.0.0.1:4400" },
])("files of $server are read there, by their whole path", async ({ server, bucket, backend }) => {
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend);
  const { getCatalogJsonUrl, isStorageDownloadBase } = await import("./snapshotFiles");
  const base = `${server}/v0/b/${bucket}/o`;
  const address = `${base}/catalog-snapshots%2Fmi%2520tienda%2Fcatalog.json?alt=media`;
  expect(getCatalogJsonUrl("mi tienda")).toBe(address);
  expect(getCatalogJsonUrl("mi tienda", { basePath: ` ${base}/ ` })).toBe(address);
  expect([base.toUpperCase(), "https://example.com/v0/b/x/o", `${base}/x`].map(isStorageDownloadBase)).toEqual([
    ...[true, false, false],
  ]);
});

test("a store's own host reads them from itself", async () => {
  const { getDefaultSnapshotBasePath, getManifestUrl } = await import("./snapshotFiles");
  expect(getDefaultSnapshotBasePath()).toBeUndefined();
  vi.stubGlobal("location", new URL("https://laesquina.quorvi.localhost/pan"));
  const basePath = getDefaultSnapshotBasePath();
  const path = "/__quorvi/catalog-snapshots/mi-tienda/manifest.json";
  expect(getManifestUrl("mi-tienda", { basePath })).toBe(path);
  expect(getManifestUrl("mi-tienda", { basePath, origin: "https://a.test" })).toBe(`https://a.test${path}`);
});
