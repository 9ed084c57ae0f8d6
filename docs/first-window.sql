-- One window in production, as the design product would write it, for a first scan on PostgreSQL (see setup.md).
SET search_path = nvtalvik;

-- Adds a row. The other columns that need a value get "NO" at the posts, else 0 or an empty text.
CREATE FUNCTION pg_temp.add_row(name text, given jsonb) RETURNS void LANGUAGE plpgsql AS $$ BEGIN
    EXECUTE (SELECT format('INSERT INTO %I (%s) VALUES (%s)', name, string_agg(column_name, ','),
                           string_agg(quote_literal(COALESCE(given ->> column_name,
                               CASE WHEN column_name LIKE 'post%' THEN 'NO' WHEN data_type LIKE 'char%' THEN '' ELSE '0' END)), ','))
             FROM information_schema.columns
             WHERE table_schema = 'nvtalvik' AND table_name = name
               AND (given ? column_name OR is_nullable = 'NO' AND column_default IS NULL));
END $$;

SELECT to_char(now(), 'YYYY') AS year, to_char(now(), 'IYYY_IW') AS week, jsonb_build_object(
    'idunicoferta', to_char(now(), 'YYYYMMDD') || '090000000AA1', 'codbare', '000100010001', 'codunicoferta', 1,
    'coduniccomanda', 1, 'codunicelement', 1, 'nrfer', 1, 'nrrama', 0, 'denumire', 'Fereastra 1',
    'numefisferestre2', to_char(now(), '"ferestre2_"IYYY_IW'), 'numefisprofile2', to_char(now(), '"profile2_"IYYY_IW')) AS row \gset
SELECT count(pg_temp.add_row(name, :'row')) AS rows_added
FROM unnest(ARRAY['idunicoferta', 'ferestre_' || :'year', 'profile_' || :'year', 'profile2_' || :'week']) AS name;
