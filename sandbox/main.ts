import { letPeopleApply } from './chat/groups/life';
import { letPeopleAnswer } from './chat/life';
import { letPeopleGather } from './community/life';
import { letPeopleWork } from './orders/life';
import { letPlatformWork } from './providers/career/platform';
import { serveSandbox } from './server';
import { builtWebsite, livingWebsite } from './website';

const port = Number(process.env.PORT ?? 5173);
const website = process.argv.includes('--dev') ? livingWebsite : builtWebsite;

try {
  const { world } = await serveSandbox(port, website);
  letPeopleApply(world);
  letPeopleAnswer(world);
  letPeopleGather(world);
  letPeopleWork(world);
  letPlatformWork(world);
  console.log(`\n  http://localhost:${port}\n`);
} catch (error) {
  const isTaken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
  console.error(isTaken ? `Port ${port} is taken. Choose another one with PORT=…` : error);
  process.exit(1);
}
