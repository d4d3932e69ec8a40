/*
 * Registers the shared test of a whole day with argument 1.
 */
import { testWholeDay } from "./testing/wholeDay";

testWholeDay(1);
