/*
 * Checks the lookup, search and ranking of municipalities against the list in public/data. The
 * list is read from disk and loaded once through a stubbed fetch, before the tests are declared,
 * and they share it without changing it. The failure tests open a page of their own, since a
 * loaded module keeps its first answer.
 */
import { readFile } from "node:fs/promises";
import { expect, test, vi } from "vitest";

/** Loads the module again, as a new page does, because each page reads the list only once. */
async function openPage(body: string, status = 200) {
  // Without this reset, the import would return the module whose list is already loaded, and the
  // failing answers would never be fetched.
  vi.resetModules();
  const places = await import("./municipalities");
  const fetchImpl = vi.fn(async () => new Response(body, { status }));
  return { ...places, fetchImpl, load: () => places.loadDaneMunicipalities({ fetchImpl }) };
}

const file = await readFile("public/data/municipios-dane.json", "utf8");
const {
  load,
  searchDaneMunicipalities,
  searchNearbyMunicipalities,
  rankDaneMunicipalities,
  findDaneMunicipality,
  isSameDaneCity,
} = await openPage(file);
const municipalities = await load();

test("the capital, which the file names only by its label, is a city like the others", () => {
  expect(municipalities.length).toBeGreaterThan(1_100);
  expect(municipalities.filter(({ value }) => value === "11001000")).toEqual([
    expect.objectContaining({ city: "BOGOTA D.C.", department: "BOGOTA D.C.", label: "BOGOTA D.C." }),
  ]);
});

// "Valle" equals no department's full name, so the looser pass takes the candidate whose
// department contains it. Medellín has a single candidate, so the wrong department doesn't rule it
// out.
test.each([
  ["a code, whatever the city says", { city: "CALI", code: "05001000" }, "05001000"],
  ["the capital by its usual name", { city: "Bogotá D.C." }, "11001000"],
  ["the capital by its other name", { city: "Bogota Distrito Capital", department: "Cundinamarca" }, "11001000"],
  ["a city that is there once, under another department", { city: "Medellín", department: "Cundinamarca" }, "05001000"],
  ["no city that could be several", { city: "Barbosa" }, undefined],
  ["one of several by its department", { city: "Barbosa", department: "Santander" }, "68077000"],
  ["one of several by a part of its department's name", { city: "Candelaria", department: "Valle" }, "76130000"],
  ["nothing without a name", { department: "Antioquia" }, undefined],
])("finds %s", (_, place, code) => {
  expect(findDaneMunicipality(municipalities, place)?.value).toBe(code);
});

test("a search needs every word, and ranks the city itself before those that begin or continue with its name", () => {
  const searched = searchDaneMunicipalities(municipalities, "cal antioquia");
  expect(searched.length).toBeGreaterThan(0);
  for (const { searchText } of searched) expect(searchText).toMatch(/cal.*antioquia|antioquia.*cal/);
  // An empty query has no words, so each entry matches until the default limit of 8.
  expect(searchDaneMunicipalities(municipalities, "")).toEqual(municipalities.slice(0, 8));

  const ranked = rankDaneMunicipalities(municipalities, "Cali").map(({ city }) => city);
  expect(ranked[0]).toBe("CALI");
  expect(ranked.slice(1, 3).every((city) => city.startsWith("CALI"))).toBe(true);
  expect(rankDaneMunicipalities(municipalities, " ")).toEqual([]);
  expect(isSameDaneCity("", "")).toBe(false);
});

// No Rionegro matches "Cundinamarca", so the whole country is ranked. Both cities get the same
// grade, and the department's name decides their order.
test.each([
  ["in the warehouse's department", "ANTIOQUIA", ["ANTIOQUIA"]],
  ["elsewhere, for a warehouse that has moved", "CUNDINAMARCA", ["ANTIOQUIA", "SANTANDER"]],
])("a warehouse's city is suggested %s", (_, department, departments) => {
  const found = searchNearbyMunicipalities(municipalities, { city: "Rionegro", department });
  expect(found.map((municipality) => municipality.department)).toEqual(departments);
});

// The 404 is refused by its status. The page arrives with 200 and fails only when it is parsed as
// JSON.
test.each([
  ["an error", "", 404],
  ["the site's page", "<!doctype html>", 200],
])("a list that can't be read fails once for all who ask, here with %s", async (_, body, status) => {
  const page = await openPage(body, status);
  await expect(page.load()).rejects.toThrow("No se pudo cargar la lista DANE de municipios.");
  await expect(page.load()).rejects.toThrow("No se pudo cargar la lista DANE de municipios.");
  // The second call gets the same rejected promise, so nothing is fetched again.
  expect(page.fetchImpl).toHaveBeenCalledOnce();
});
