import { testWholeDay } from "./testing/wholeDay";

testWholeDay(2);
