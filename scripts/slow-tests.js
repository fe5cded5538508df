/** Milliseconds. A test has far less before its runner ends it, unless it keeps its thread busy. */
const PATIENCE = 3 * 60_000;

/** Names the unit tests that do not end, which nobody else can while they keep their threads busy. */
export default class SlowTests {
  timers = new Map();

  onTestModuleStart(file) {
    this.begin(file, file.moduleId);
  }

  onTestModuleEnd(file) {
    this.end(file);
  }

  onTestCaseReady(test) {
    this.begin(test, `${test.module.moduleId} > ${test.fullName}`);
  }

  onTestCaseResult(test) {
    this.end(test);
  }

  begin({ id }, name) {
    const timer = setTimeout(() => console.error(`Does not end: ${name}`), PATIENCE);
    this.timers.set(id, timer.unref());
  }

  end({ id }) {
    clearTimeout(this.timers.get(id));
  }
}
