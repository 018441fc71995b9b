/** What every window starts late, in one script: the more scripts the first one names, the longer it is. */
export { returnFocus } from '../ui/returnFocus.ts';
export { IdentityCheck } from './common/certificates/IdentityCheck.ts';
export { CopyController } from './common/copying/CopyController.ts';
export { PeopleController } from './common/people/PeopleController.ts';
export { DayFollower } from './frame/application/DayFollower.ts';
export { LiveTabs } from './frame/application/LiveTabs.ts';
export { SessionFollower } from './frame/application/SessionFollower.ts';
export { SignatureFollower } from './frame/application/SignatureFollower.ts';
export { TimeZoneFollower } from './frame/application/TimeZoneFollower.ts';
export { PrintedPage } from './frame/shell/PrintedPage.ts';
