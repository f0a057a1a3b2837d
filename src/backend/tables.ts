// Which columns the servers' tables have, so that a misspelt service or column does not compile.

/**
 * Column names by service, without "_select". An area adds the tables that it reads or writes:
 * `declare module '../../backend/tables' { interface Tables { srv_x: 'name' | 'place' } }`.
 */
// prettier-ignore
export interface Tables {
  deptService:
    | 'dept_number' | 'dept_name' | 'dept_full_name' | 'parent_number' | 'parent_name' | 'path'
    | 'path_name' | 'dept_level' | 'is_leaf' | 'dept_class' | 'dept_type' | 'dept_heads' | 'dept_tel'
    | 'app_show' | 'dept_introduction'
  srv_qvfile_service: 'file_no' | 'src_name' | 'fileurl' | 'text'
  srv_sys_public_receive_user: 'fk_id' | 'user_number' | 'info_status' | 'request_id' | 'biz_status'
  srv_stu_new_register_set: 'state' | 'start_time' | 'end_time' | 'notes'
  /** Stands for every name that `anyTable` lets through. */
  'any table': string
}

export type Service = keyof Tables

/** Columns that the server keeps for every table, so that nobody has to declare them. */
export type Known<Name extends string> =
  Name | 'id' | 'proc_instance_no' | 'biz_no' | 'proc_state' | 'create_user' | 'create_time'

export type ColumnOf<Of extends string> = Of extends Service ? Known<Tables[Of]> : string

/** A row of a service: `RowOf<'srv_x'>`. Any column can be null, missing, a number or a text. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- the columns are the server's
export type RowOf<Of extends string> = { [Column in ColumnOf<Of>]?: any }

/** What may be written: with a column that the service lacks, it is a row that names this column in its type. */
export type Written<Of extends string, Data> = [Strange<Of, Data>] extends [never]
  ? Data
  : RowOf<Of> & { [Column in Strange<Of, Data> as `${Of} has no column "${Column}"`]: never }

type Strange<Of extends string, Data> = Exclude<keyof Data & string, ColumnOf<Of>>

/** For a service whose name is only known at run time. Its columns are not checked. */
export const anyTable = (service: string) => service as 'any table'
