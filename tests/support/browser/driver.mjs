// Runs Chromium for TTestBrowser: each line of the standard input is the body of an async function, as JSON, and is answered
// by one line with its result or its error. Ends with its input.
import { chromium } from "playwright-core";
import { createInterface } from "node:readline";

const browser = await chromium.launch({
  executablePath: process.argv[2],
  args: ["--disable-gpu", "--disable-quic", "--disable-background-networking", "--disable-component-update"],
});
const context = await browser.newContext({ viewport: { width: 1920, height: 1080 } });
context.setDefaultTimeout(20000);
const page = await context.newPage();
const errors = [];
page.on("pageerror", (error) => errors.push(String(error.stack ?? error)));

const AsyncFunction = (async () => {}).constructor;
const kept = {};
for await (const line of createInterface({ input: process.stdin })) {
  const answer = {};
  try {
    answer.result = await new AsyncFunction("page", "context", "kept", JSON.parse(line)[0])(page, context, kept);
  } catch (error) {
    errors.push(String(error));
  }
  answer.error = errors.splice(0).join("\n");
  console.log(JSON.stringify(answer));
}
await browser.close();
