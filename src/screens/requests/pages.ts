import { generatedPages } from '../../runtime/pages'

export default {
  ...generatedPages(
    () => import('./toLeaders'),
    ['pelmoRequestList', 'pelmoRequestAdd', 'dreskRequestList', 'dreskRequestAdd'],
  ),
  ...generatedPages(() => import('./replies'), ['replyList', 'replyAdd', 'replyDetail']),
  ...generatedPages(() => import('./byProcess'), ['requestInfoList', 'requestInfoAdd', 'requestInfoDetail']),
  ...generatedPages(
    () => import('./college'),
    ['collegeRequestInfoList', 'collegeRequestInfoAdd', 'collegeRequestInfoDetail'],
  ),
}
